import { dictUtil } from '@/api/dictUtil'

/**
 * Finds the labels for the values of a dictionary. Until the dictionary is loaded, dots stand in their place, so that nothing moves
 * when the labels come. A value that the dictionary lacks has no label.
 */
export const useDictLabels = (type: string) => (value: unknown) =>
  dictUtil.findLabel(type, value) ?? (value && dictUtil.isAwaited(type) ? '……' : undefined)
