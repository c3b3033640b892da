/** After a refusal, pages that look for the position by themselves don't ask again for some time. */
import { now } from '@/platform/now'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

type Question = 'service' | 'permission'

/** In ms. */
const pause = 48 * 3600_000
const keyOf = (question: Question) => `position_refused_${question}`

export const noteUserAnswer = (question: Question, isAllowed: boolean) =>
  isAllowed ? removeStorage(keyOf(question)) : setStorage(keyOf(question), now())

export const wasRefusedLately = (question: Question) => Math.abs(now() - Number(getStorage(keyOf(question)))) < pause
