import type { DictItem } from '@/api/dictionary'

/** The dictionaries have different values for this reason, so the label decides. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
