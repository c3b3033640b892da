/*
 * Sends a call that must not be repeated, and remembers for a day, per user and name, when a try
 * got no answer. A later refusal under the same name then mentions that try, because it may be the
 * one that succeeded. An answer clears the note.
 */
import { ApiError, createCancelError, isCancelledCall, isUnanswered, leaveFailureToCaller } from '@/api/failures'
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asRecord } from '@/utils/shapes'

const day = 24 * 3600 * 1000
function readUnsure() {
  const kept = Object.entries(asRecord<Record<string, number>>(getStorage(userKey('unsureCodes'))))
  return Object.fromEntries(kept.filter(([, time]) => now() - time! < day).slice(-50)) as Record<string, number>
}

export function explainRefusal(name: string) {
  const time = readUnsure()[name]
  return time ? `这部手机 ${dayjs(time).format('M月D日 HH:mm')} 提交过一次，没有收到结果，很可能那次已经成功。` : ''
}

/** The code is valid only one time, so the app must never repeat the call by itself. */
export async function sendCode<Answer>(name: string, send: () => Promise<Answer>) {
  const key = userKey('unsureCodes')
  try {
    const answer = await leaveFailureToCaller(send)
    setStorage(key, { ...readUnsure(), [name]: undefined })
    return answer
  } catch (error) {
    if (isCancelledCall(error)) throw error
    const { code, msg } = error as ApiError
    if (code === 401) throw createCancelError()
    if (!isUnanswered(error)) throw new ApiError({ code, msg: [msg, explainRefusal(name)].filter(Boolean).join('。') })
    // The kept times are spread last, so the first unanswered try wins: after tries at 9:00 and
    // 9:05, `explainRefusal` still names 9:00.
    setStorage(key, { [name]: now(), ...readUnsure() })
    throw new ApiError({ code, msg: '没有收到结果，可能已经成功。请先核实，再决定是否重新提交。' })
  }
}
