import { dictUtil } from '@/api/dictUtil'

/**
 * Labels to show for the values of a dictionary; none for a value that it lacks. Until it is there, dots keep their place: what
 * is below would move when they come.
 */
export const useDictLabels = (type: string) => (value: unknown) =>
  dictUtil.findLabel(type, value) ?? (value && dictUtil.isAwaited(type) ? '……' : undefined)
