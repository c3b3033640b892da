import type { DictItem } from '@/api/dictionary'

/** This reason needs a text. Its value differs between the dictionaries, so the label decides. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
