import type { DictItem } from '@/api/dictionary'

/** Whether this is the reason "other", for which the user writes a text. Its value differs between the dictionaries, its label doesn't. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
