import { dictUtil } from '@/api/dictUtil'

/** Returns a function that finds the label of a value in this dictionary. While the dictionary loads, the label is "……". */
export const useDictLabels = (type: string) => (value: unknown) =>
  dictUtil.findLabel(type, value) ?? (value && dictUtil.isLoading(type) ? '……' : undefined)
