import { dictUtil } from '@/api/dictUtil'

/** Labels by the values of a dictionary; none for a value that it lacks, or until it is there. */
export const useDictLabels = (type: string) => (value: unknown) => dictUtil.findLabel(type, value)

/** The same for what has a place of its own, such as a tag or a row: dots keep that until the dictionary is there. */
export const useAwaitedLabels = (type: string) => (value: unknown) =>
  dictUtil.findLabel(type, value) ?? (value && dictUtil.isAwaited(type) ? '…' : undefined)
