import type { DictItem } from '@/api/dictionary'

/** This reason needs a text. Its value differs between the dictionaries, so the label tells. */
export const isOtherReason = (reason?: DictItem) => reason?.dictLabel === '其他'
