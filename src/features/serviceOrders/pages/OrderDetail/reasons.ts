import type { DictItem } from '@/api/dictionary'

/** The reason that wants words; dictionaries only agree on its name. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
