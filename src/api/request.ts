/** Every call to the service goes through this file. It adds the token and tells the user of a failure. */
import { watch } from 'vue'
import { appEvents } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import type { HttpFailure, HttpReply, HttpTask } from '@/platform/http'
import { holdRestart } from '@/platform/lifecycle'
import { awaitService, network } from '@/platform/network'
import { readAnswer, writeBack, type AsRead } from '@/utils/answer'
import { parseJson } from '@/utils/parseJson'
import { asList, asRecord, firstGiven } from '@/utils/shapes'
import { sendInTurn } from './changesInTurn'
import { send, usesToken } from './send'
import { createUserCheck, token as currentToken, userNumber } from './token'

export interface RequestOptions {
  url: string
  method?: string
  /** The body, or the query of a GET. */
  data?: unknown
  params?: unknown
  /** `isToken: false` sends the call without the token. */
  headers?: RequestHeaders
  header?: RequestHeaders
  timeout?: number
  /** With false, the caller tells the user of a refusal. */
  showErrorToast?: boolean
  /** The app asks by itself, not for the user: a failure is only logged. */
  quiet?: boolean
  /** The call changes nothing. The HTTP method doesn't show that: the services also cancel by GET and query by POST. */
  isQuestion?: boolean
  /**
   * For a service that wants the whole record back, while `data` holds only its id and the changed fields. This reads the latest
   * record; the other fields go back as they stand there, since somebody may have changed them meanwhile.
   */
  latest?: (id: string) => Promise<object>
}

export interface PageRequest {
  pageNum: number
  pageSize: number
}

export type Quietly = Pick<RequestOptions, 'quiet'>

/** Call this at once in the `catch` of a call: then the user isn't told that it failed. */
export const keepQuiet = (error: unknown) => void Object.assign(Object(error), { isQuiet: true })

/**
 * Says what the app doesn't show when a call fails that begins now. 'words' hides the text of the failure, 'failures' also the request
 * to sign in again.
 */
let hiddenNow: 'nothing' | 'words' | 'failures' = 'nothing'
function callWith<Answer>(what: typeof hiddenNow, ask: () => Answer) {
  const before = hiddenNow
  hiddenNow = what
  try {
    return ask()
  } finally {
    hiddenNow = before
  }
}

/** For calls that the app makes by itself: the user isn't told of a failure in `ask`, nor asked to sign in again. */
export function quietly<Answer>(ask: () => Answer) {
  const answer = callWith('failures', ask)
  // Calls that begin after an `await` no longer know that they are to be quiet.
  if (answer instanceof Promise) answer.catch(keepQuiet)
  return answer
}
/**
 * If the call fails, its caller tells the user, with `tellFailure`. Before that, the caller can find out whether the change has arrived
 * all the same. The user is still asked to sign in again. Only calls that begin before the first `await` in `ask` are left to the caller.
 */
export const leaveFailureToCaller = <Answer>(ask: () => Answer) => callWith('words', ask)

/** The start of an address names the kind of record: "/app/userAddress". */
const resourceOf = (url: string) => url.split(/[/?]/, 3).join('/')
/** Counts the changes that the user has sent since the app started, and notes the latest one. Data from before it may be out of date. */
export const userChanges = { made: 0, at: -Infinity, resource: '' }
export const countUserChange = (url = '') =>
  void Object.assign(userChanges, { made: userChanges.made + 1, at: performance.now(), resource: resourceOf(url) })
/** For this time after a change, in ms, a service may still answer with the old data. */
export const settlingTime = 1500

let isListLate = false
const noteList = ({ url }: RequestOptions) =>
  void (isListLate ||= userChanges.resource === resourceOf(url) && performance.now() - userChanges.at < settlingTime)
/**
 * Runs `ask`, and tells whether a list in its answer may still show the old data, since the user has just changed one of its records.
 * Only calls that begin before the first `await` in `ask` count.
 */
export function askAfterChange<Answer>(ask: () => Answer) {
  isListLate = false
  return { answer: ask(), mayBeLate: isListLate }
}

const isGet = ({ method = 'get' }: RequestOptions) => /^get$/i.test(method)

type RequestHeaders = Record<string, string | boolean>

export interface ApiResult<Data = unknown> {
  code: 200
  msg: string
  data: Data
}

interface ApiPage<Row> {
  code: 200
  msg: string
  rows: Row[]
  total: number
  /** Missing where the rows and the `total` show whether this is the last page. */
  isEnd?: boolean
}

/** The reason why a call has failed, in the words of the service or the network. */
export class ApiError extends Error {
  code: number | string
  msg: string
  data?: unknown
  /** The text for the user, if the call has left it to its caller to show it. */
  untold?: string
  /** The user needn't be told of this failure. */
  isQuiet?: boolean

  constructor({ code, msg, data }: Pick<ApiError, 'code' | 'msg' | 'data'>, options?: ErrorOptions) {
    super(msg, options)
    this.code = code
    this.msg = msg
    this.data = data
  }
}

const lossText = '网络异常，请检查网络'
/** The answer is missing, so the server may or may not have done what it was asked. */
export const isUnanswered = (error: unknown) => ['REQUEST_FAIL', 'REQUEST_ABORT'].includes(String((error as Partial<ApiError>).code))

/** The app itself has ended the call, because the session has ended. */
export const isCalledOff = (error: unknown) => (error as Partial<ApiError>).code === 'REQUEST_ABORT'
/** Tells the user of a failure that was left to the caller. */
export function tellFailure(error: unknown) {
  const { untold } = error as Partial<ApiError>
  if (untold) toast(untold)
}

const noRecord = 'NO_RECORD'
export const recordMissing = (url = '') => new ApiError({ code: noRecord, msg: '记录不存在' }, { cause: url })
/** The service says that there is no such record, or that this user may not see it. Other refusals use other words. */
export const isRecordGone = ({ code, msg }: Partial<ApiError>) =>
  [noRecord, 403, 404].includes(code!) || /不存在|[未没]找到|找不到|已被?(删除|下架|撤[回销])|无权|权限|未绑定|不属于/.test(msg ?? '')

export const isServiceReachable = () => send({ url: '/app/navigation/config', headers: { isToken: false }, timeout: 5000 }, '').reply
  .then(({ text }) => text.includes('"code"'), () => false)
network.on('change', connected => void (connected || awaitService(isServiceReachable)))

/** Calls in progress that belong to the signed-in user. */
const running = new Set<HttpTask>()
/** Waits for the answer to a call. The call is ended when the user signs out. */
export async function whileSignedIn(task: HttpTask) {
  running.add(task)
  try {
    return await task.reply
  } catch (error) {
    throw /abort/i.test((error as HttpFailure).errMsg) ? callOffError() : error
  } finally {
    running.delete(task)
  }
}
// No call of one user may go on when another has signed in. Calls that a guest has made may go on.
watch([userNumber, currentToken], ([now], [before, formerToken]) => void (now !== before && formerToken && endCalls()), { flush: 'sync' })

/** Asks the user to sign in again, unless they have done so since. Returns whether they are asked now. */
export const askToSignIn = (token: string) => token === currentToken.value && appEvents.isTaken('sessionExpired')

export const callOffError = () => new ApiError({ code: 'REQUEST_ABORT', msg: '请求已取消' })
/** Makes a function that only acts for the present user. Once somebody else has signed in, it rejects instead. */
export function forThisUser<Args extends unknown[], Answer>(act: (...args: Args) => Promise<Answer>) {
  const isSameUser = createUserCheck()
  return (...args: Args) => isSameUser() ? act(...args) : Promise.reject(callOffError())
}

let tries = 0
/** Wraps a way to sign in: only the latest attempt may succeed. The answer to an earlier one is dropped. */
export const asLatestSignIn = <Args extends unknown[], Session>(ask: (...args: Args) => Promise<Session>) => async (...args: Args) => {
  const own = ++tries
  const isSameUser = createUserCheck()
  const session = await ask(...args)
  if (own !== tries || !isSameUser()) throw callOffError()
  return session
}

/** Writes values into a path. They are encoded, so that none can lead to another endpoint, as ".." would. */
export const path = (texts: TemplateStringsArray, ...values: unknown[]) =>
  texts.reduce((all, text, index) => all + encodeURIComponent(String(values[index - 1])).replace(/^\.{1,2}$/, '-') + text)

/** Returns the data of a reply, or nothing if there is none. */
export async function requestData<Data extends AsRead<Data>>(options: RequestOptions) {
  // Such an address lacks its id, for example after an incomplete link. The call would reach another endpoint.
  if (/\/(undefined)?$/.test(options.url)) throw recordMissing()
  return (await request<Data | undefined>({ isQuestion: isGet(options), ...options })).data
}
/** For calls that create a record. Returns its id, or an empty text if the service doesn't send it. */
export const requestId = async (options: RequestOptions) => String(await requestData(options) ?? '')
/** Throws if there is no record, so that the page can show that it is gone. */
export function requireRecord<Data>(record: Data | undefined, url?: string) {
  if (!record) throw recordMissing(url)
  return record
}
export const requestRecord = async <Data extends AsRead<Data>>(options: RequestOptions) =>
  requireRecord(await requestData<Data>(options), options.url)
/** Always returns a list, even if the service returns nothing. */
export async function requestList<Row extends AsRead<Row>>(options: RequestOptions) {
  noteList(options)
  return asList<Row>(await requestData({ ...options, isQuestion: true }))
}

/**
 * Returns one page of a list. Services put its rows in different places. `endsEmpty` is for those that send no `total` and may send a
 * short page before the last: there only an empty page is the end.
 */
export async function requestPage<Row extends AsRead<Row>>(options: RequestOptions, { endsEmpty = false } = {}): Promise<ApiPage<Row>> {
  noteList(options)
  const reply = await request({ ...options, isQuestion: true })
  const found = asRecord<ApiPage<Row> & { records: Row[] }>((reply as Partial<ApiPage<Row>>).rows ? reply : reply.data)
  const [rows, total] = [asList<Row>(found.rows ?? found.records), Number(found.total) || 0]
  return { ...reply, rows, total, isEnd: endsEmpty ? !rows.length : undefined }
}

/**
 * For texts that the service checks first, such as a post to the neighbours. It refuses them inside a successful answer; here that
 * becomes a failure like any other.
 */
export async function requestAccepted(options: RequestOptions) {
  const { success, message } = asRecord<{ success: boolean, message: string }>(await requestData(options))
  if (success === true || !message) return
  toast(message)
  throw new ApiError({ code: 'REFUSED', msg: message })
}

/** Rejects with an `ApiError`. The user has been told by then, so callers only stop. */
export async function request<Data = unknown>(options: RequestOptions): Promise<ApiResult<Data>> {
  const token = currentToken.value
  const quiet = options.quiet || hiddenNow === 'failures'
  const isLeft = quiet || hiddenNow === 'words'
  const tell: Tell = (error, text = error.msg) => {
    if (isLeft) error.untold = text
    // A failed load waits until the user has read the result of their own action. Otherwise they might repeat that action.
    else toast({ text, waits: options.isQuestion, isWanted: () => !error.isQuiet })
    return error
  }
  const run = forThisUser(() => sendAndRead<Data>(options, token, quiet, tell))
  const answer = /put/i.test(options.method ?? '') ? sendInTurn(options, run, () => quiet || toast('上一次修改还在处理，请稍候')) : run()
  // A refused call has changed nothing, so it doesn't count.
  const count = () => countUserChange(options.url)
  if (!quiet && !options.isQuestion) answer.then(count, error => isUnanswered(error) && count())
  return answer
}

type Tell = (error: ApiError, text?: string) => ApiError
async function sendAndRead<Data>(
  { latest, ...options }: RequestOptions, token: string, quiet: boolean, tell: Tell,
): Promise<ApiResult<Data>> {
  const { id } = asRecord<{ id: string }>(options.data)
  if (latest && id) {
    const record = await latest(id).catch((error: ApiError) => {
      if (error.code === noRecord) tell(error)
      // Only reading has failed, so the change can't have arrived.
      if (error.code === 'REQUEST_FAIL') error.code = 'NOT_SENT'
      throw error
    })
    options.data = writeBack({ ...record, ...options.data as object })
  }
  const task = send(options, token)
  if (!isGet(options)) void holdRestart(task.reply)
  const reply = await (usesToken(options) ? whileSignedIn(task) : task.reply).catch(error => throwLoss(error, tell))
  const body = readBody(reply, tell)
  if (body.code === 200) return body as ApiResult<Data>
  const isUnknown = String(body.code) === '2000'
  const error = new ApiError(isUnknown ? { code: body.code, msg: '未注册用户' } : body)
  // Calls without a token, such as a sign-in, treat 401 as a normal refusal.
  const isExpired = body.code === 401 && usesToken(options)
  if (isUnknown) appEvents.emit('userUnknown')
  else if (!isExpired) options.showErrorToast !== false && tell(error)
  else if (!quiet && askToSignIn(token)) endCalls()
  throw error
}

function throwLoss(error: HttpFailure, tell: Tell): never {
  if (isCalledOff(error)) throw error
  console.error(error.errMsg)
  void awaitService(isServiceReachable)
  throw tell(new ApiError({ code: 'REQUEST_FAIL', msg: lossText }, { cause: error }))
}

/** Codes are numbers, except for words such as "REFUSED". */
const asCode = (code: unknown) => firstGiven(/^\d+$/.test(String(code)) ? Number(code) : code as string)

type Body = Pick<ApiError, 'code' | 'msg' | 'data'>
/** Only the code in the body counts, not the HTTP status. An answer without a code comes from a proxy, not from the service. */
function readBody(reply: HttpReply, tell: Tell): Body {
  try {
    const answer = readAnswer(parseJson(reply.text))
    const code = asCode(answer?.code)
    if (code !== undefined) return { ...answer, code, msg: answer.msg || (code === 200 ? '' : '系统异常') }
  } catch {
    // told below
  }
  void awaitService(isServiceReachable)
  throw tell(new ApiError({ code: 'REQUEST_FAIL', msg: lossText }, { cause: reply }), '网络请求失败')
}

/** Ends all calls of the session. Otherwise each would fail, and the user would read the same message again. */
export const endCalls = () => running.forEach(task => task.abort())
