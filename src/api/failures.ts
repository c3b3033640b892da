/**
 * The failures of calls and payments, and what hides or shows their messages. `platform/` has its own records, because it can't import from
 * here.
 */
import { toast } from '@/platform/dialogs'
import type { HttpReply } from '@/platform/http'

/** The values of `code` that the app itself gives. All other codes come from a server. */
export const failureKinds = {
  unanswered: 'REQUEST_FAIL', cancelled: 'REQUEST_ABORT', notSent: 'NOT_SENT', recordChanged: 'CHANGED', recordMissing: 'NO_RECORD',
  refused: 'REFUSED', noToken: 'NO_TOKEN',
}

/** Throw this if something fails, as in `throw new ApiError({ msg: '…' })`. Add a `code` only if callers ask for the kind of failure. */
export class ApiError extends Error {
  code?: number | string
  /** If this is missing, the page shows its own text. */
  msg: string
  data?: unknown
  /** The message for the user. If it was hidden, the caller can show it with `showFailure`. */
  text?: string
  isQuiet?: boolean

  constructor({ code, msg, data }: Partial<Pick<ApiError, 'code' | 'msg' | 'data'>>, options?: ErrorOptions) {
    super(msg, options)
    this.code = code
    this.msg = msg!
    this.data = data
  }
}

export const createCancelError = () => new ApiError({ code: failureKinds.cancelled, msg: '请求已取消' })
export const createMissingError = (url = '') => new ApiError({ code: failureKinds.recordMissing, msg: '记录不存在' }, { cause: url })

const isOfKind = (error: unknown, ...kinds: string[]) => kinds.includes(String((error as Partial<ApiError>).code))

/** If no answer has come, the app can't know whether the server has made the change. A refused payment must never have such a code. */
export const isUnanswered = (error: unknown) => isOfKind(error, failureKinds.unanswered, failureKinds.cancelled)
export const isCancelledCall = (error: unknown) => isOfKind(error, failureKinds.cancelled)
/** The HTTP status of a proxy that has answered in place of the server. Only `isUnanswered` failures have one. */
export const proxyStatusOf = (error: unknown) => ((error as Partial<ApiError>).cause as Partial<HttpReply> | undefined)?.status ?? 0
/** True if the app had to stop before it sent the change. */
export const wasNotSent = (error: unknown) => isOfKind(error, failureKinds.recordChanged, failureKinds.notSent)
/** Returns true if the change wasn't sent because somebody else had changed the record. */
export const isRecordChangedError = (error: unknown) => isOfKind(error, failureKinds.recordChanged)
export const isRecordGone = ({ code, msg }: Partial<ApiError>) =>
  [failureKinds.recordMissing, 403, 404].includes(code!) || /不存在|[未没]找到|找不到|已被?(删除|下架|撤[回销])|无权|权限|未绑定|不属于/.test(msg ?? '')

/** The message shows a moment later, unless a caller hides the failure. */
export function reportFailure(error: ApiError, text: string, lowPriority = false) {
  toast({ text, lowPriority, isStillNeeded: () => !error.isQuiet })
  return Object.assign(error, { text })
}

/** Call this before a change if its record can't be changed any more. */
export function refuseChange(text: string): never {
  throw reportFailure(new ApiError({ code: failureKinds.recordChanged, msg: text }), text)
}

/** Hides the error message of a failed call. Call this at the beginning of the `catch` block. */
export const hideFailure = (error: unknown) => void Object.assign(Object(error), { isQuiet: true })

let isQuietNow = false
/**
 * If a call fails, the user gets no message and isn't asked to sign in. This covers only calls that start before the first `await`
 * in `call`.
 */
export function quietly<Answer>(call: () => Answer) {
  const before = isQuietNow
  isQuietNow = true
  try {
    const answer = call()
    if (answer instanceof Promise) answer.catch(hideFailure)
    return answer
  } finally {
    isQuietNow = before
  }
}

/** True if the function that asks this was called by `quietly`. Ask before the first `await`. */
export const runsQuietly = () => isQuietNow
/** Loaders call `load` through this. If they run quietly, and `load` rejects after its first `await`, that shows no message either. */
export const keepQuiet = <Answer>(load: () => Answer) => isQuietNow ? quietly(load) : load()

/** If one of the calls in `run` fails, its error message doesn't show until the caller uses `showFailure`. */
export async function leaveFailureToCaller<Answer>(run: () => Promise<Answer>) {
  try {
    return await run()
  } catch (error) {
    hideFailure(error)
    throw error
  }
}

/** `prefix` can say what has failed. */
export function showFailure(error: unknown, prefix = '') {
  const { isQuiet, text } = error as Partial<ApiError>
  if (isQuiet && text) toast(prefix + text)
}
