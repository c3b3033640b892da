import type { DictItem } from '@/api/dictionary'

/** Whether this is the reason "other". The label decides, because the dictionaries have different values for this reason. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
