import { dictUtil } from '@/api/dictUtil'

/** Labels by the values of a dictionary; none for a value that it lacks, or until it is there. */
export const useDictLabels = (type: string) => (value: unknown) => dictUtil.findLabel(type, value)
