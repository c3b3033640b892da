import type { DictItem } from '@/api/dictionary'

/** Whether this is the reason "other", for which the user writes a text. Its label is the same in all dictionaries, but its value isn't. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
