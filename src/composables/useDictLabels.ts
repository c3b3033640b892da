import { dictUtil } from '@/api/dictUtil'

/**
 * Returns a function that finds the label of a value in this dictionary. Until the dictionary has loaded, the label is a few dots, so that
 * nothing moves later. A value that isn't in the dictionary has no label.
 */
export const useDictLabels = (type: string) => (value: unknown) =>
  dictUtil.findLabel(type, value) ?? (value && dictUtil.isLoading(type) ? '……' : undefined)
