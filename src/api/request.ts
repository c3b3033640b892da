/** Sends the app's calls to its server and reads the answers. If a call fails, the user gets a message. */
import { watch } from 'vue'
import { appEvents } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import type { HttpFailure, HttpReply, HttpTask } from '@/platform/http'
import { blockRestart } from '@/platform/lifecycle'
import { awaitServer, network } from '@/platform/network'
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
  /** With `isToken: false`, the call is sent without the session's token. */
  headers?: RequestHeaders
  header?: RequestHeaders
  timeout?: number
  /** If this is false, no message shows when the server refuses the call. The caller has to tell the user. */
  showErrorToast?: boolean
  /** The app makes this call by itself, not for the user. So the user isn't told if it fails. */
  quiet?: boolean
  /** The call only reads data. The HTTP method doesn't show that, since some servers cancel by GET and search by POST. */
  isReadOnly?: boolean
  /**
   * For servers that need the whole record, while `data` holds only its id and the changed fields. This function loads the record right
   * before the call, which then sends its other fields too. So the call doesn't undo what somebody else has changed.
   */
  latest?: (id: string) => Promise<object>
}

export interface PageRequest {
  pageNum: number
  pageSize: number
}

export type QuietOption = Pick<RequestOptions, 'quiet'>

/** Hides the message about a failed call. Call this right in the `catch`: a moment later the message is on the screen. */
export const hideFailure = (error: unknown) => void Object.assign(Object(error), { isQuiet: true })

/**
 * What the app hides from the user if a call that begins now fails. 'words' hides the error message. 'failures' also hides the request to
 * sign in again.
 */
let hiddenNow: 'nothing' | 'words' | 'failures' = 'nothing'
/** Runs `ask`. If a call that begins in it fails, the app hides `what` from the user. */
function runHiding<Answer>(what: typeof hiddenNow, ask: () => Answer) {
  const before = hiddenNow
  hiddenNow = what
  try {
    return ask()
  } finally {
    hiddenNow = before
  }
}

/** Runs calls that the app makes by itself. If one fails, the user gets no message and isn't asked to sign in again. */
export function quietly<Answer>(ask: () => Answer) {
  const answer = runHiding('failures', ask)
  // `hiddenNow` doesn't cover calls that begin after an `await` in `ask`, so their failure is marked here.
  if (answer instanceof Promise) answer.catch(hideFailure)
  return answer
}
/**
 * Runs a call, but shows no error message if it fails. The caller first checks whether the server has made the change after all. If it
 * hasn't, the caller shows the message with `showFailure`. If the session has expired, the user is still asked to sign in again. This only
 * works for calls that begin before the first `await` in `ask`.
 */
export const leaveFailureToCaller = <Answer>(ask: () => Answer) => runHiding('words', ask)

/** Returns the start of an address, such as "/app/userAddress". It shows which kind of record a call is about. */
const resourceOf = (url: string) => url.split(/[/?]/, 3).join('/')
/**
 * `made` is the number of changes that the user has sent since the app started. `at` is the time of the latest change, in ms, and
 * `resource` its kind of record. Data that was loaded before this change may be out of date.
 */
export const userChanges = { made: 0, at: -Infinity, resource: '' }
export const countUserChange = (url = '') =>
  void Object.assign(userChanges, { made: userChanges.made + 1, at: performance.now(), resource: resourceOf(url) })
/** After a change, a server may still send the old data for this time, in ms. */
export const settlingTime = 1500

/** Whether a list was asked for so soon after a change that it may still hold the old data. `loadAfterChange` reads this. */
let isListLate = false
const checkIfListLate = ({ url }: RequestOptions) =>
  void (isListLate ||= userChanges.resource === resourceOf(url) && performance.now() - userChanges.at < settlingTime)
/**
 * Runs `ask`, which loads a list. `mayBeLate` is true if the user has just changed a record of this kind, so that the list may still hold
 * the old data. This only works for calls that begin before the first `await` in `ask`.
 */
export function loadAfterChange<Answer>(ask: () => Answer) {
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
  /** Whether this is the last page. It is missing if the rows and the `total` already show that. */
  isEnd?: boolean
}

/** The error of a failed call. Its message comes from the server, or says that there is no connection. */
export class ApiError extends Error {
  code: number | string
  msg: string
  data?: unknown
  /** A message that the user hasn't seen yet. The caller can show it with `showFailure`. */
  hiddenText?: string
  /** The user gets no message about this failure. */
  isQuiet?: boolean

  constructor({ code, msg, data }: Pick<ApiError, 'code' | 'msg' | 'data'>, options?: ErrorOptions) {
    super(msg, options)
    this.code = code
    this.msg = msg
    this.data = data
  }
}

const lossText = '网络异常，请检查网络'
/** Whether a call has failed because no answer came. Then the server may have made the change, or not. */
export const isUnanswered = (error: unknown) => ['REQUEST_FAIL', 'REQUEST_ABORT'].includes(String((error as Partial<ApiError>).code))

/** Whether the app itself has ended the call, because the session has ended or another user has signed in. */
export const isCancelledCall = (error: unknown) => (error as Partial<ApiError>).code === 'REQUEST_ABORT'
/** Shows the error message of a failure that the user hasn't seen yet. */
export function showFailure(error: unknown) {
  const { hiddenText } = error as Partial<ApiError>
  if (hiddenText) toast(hiddenText)
}

const noRecord = 'NO_RECORD'
export const createMissingError = (url = '') => new ApiError({ code: noRecord, msg: '记录不存在' }, { cause: url })
/** Whether the server has answered that the record doesn't exist or that the user may not see it. */
export const isRecordGone = ({ code, msg }: Partial<ApiError>) =>
  [noRecord, 403, 404].includes(code!) || /不存在|[未没]找到|找不到|已被?(删除|下架|撤[回销])|无权|权限|未绑定|不属于/.test(msg ?? '')

export const isServerReachable = () => send({ url: '/app/navigation/config', headers: { isToken: false }, timeout: 5000 }, '').reply
  .then(({ text }) => text.includes('"code"'), () => false)
network.on('change', connected => void (connected || awaitServer(isServerReachable)))

/** Calls in progress that belong to the signed-in user. */
const running = new Set<HttpTask>()
/** Waits for the answer to a call. If the user signs out meanwhile, the call ends and this rejects. */
export async function whileSignedIn(task: HttpTask) {
  running.add(task)
  try {
    return await task.reply
  } catch (error) {
    throw /abort/i.test((error as HttpFailure).errMsg) ? createCancelError() : error
  } finally {
    running.delete(task)
  }
}
// When the user changes, all calls of the previous user end. The calls of a guest go on.
watch([userNumber, currentToken], ([now], [before, formerToken]) => void (now !== before && formerToken && endCalls()), { flush: 'sync' })

/** Asks the user to sign in again, unless the app already has a newer token than this one. Returns whether the user is asked. */
export const askToSignIn = (token: string) => token === currentToken.value && appEvents.emitUntilHandled('sessionExpired')

export const createCancelError = () => new ApiError({ code: 'REQUEST_ABORT', msg: '请求已取消' })
/** Returns a function that runs `act` as long as the present user is signed in. Once the user has changed, it rejects instead. */
export function forThisUser<Args extends unknown[], Answer>(act: (...args: Args) => Promise<Answer>) {
  const isSameUser = createUserCheck()
  return (...args: Args) => isSameUser() ? act(...args) : Promise.reject(createCancelError())
}

let signInAttempts = 0
/** Wraps a call that signs in. If the user tries several times, only the latest attempt can succeed. Earlier ones reject. */
export const asLatestSignIn = <Args extends unknown[], Session>(ask: (...args: Args) => Promise<Session>) => async (...args: Args) => {
  const attempt = ++signInAttempts
  const isSameUser = createUserCheck()
  const session = await ask(...args)
  if (attempt !== signInAttempts || !isSameUser()) throw createCancelError()
  return session
}

/** Writes values into the path of a call, as in path`/app/oss/${id}`. They are encoded, since ".." could lead to another endpoint. */
export const path = (texts: TemplateStringsArray, ...values: unknown[]) =>
  texts.reduce((all, text, index) => all + encodeURIComponent(String(values[index - 1])).replace(/^\.{1,2}$/, '-') + text)

/** Sends a call and returns the data of its answer, or nothing if there is none. */
export async function requestData<Data extends AsRead<Data>>(options: RequestOptions) {
  // If the address ends like this, the id is missing, for example because a link was incomplete. The call would reach another endpoint.
  if (/\/(undefined)?$/.test(options.url)) throw createMissingError()
  return (await request<Data | undefined>({ isReadOnly: isGet(options), ...options })).data
}
/** Creates a record and returns its id. If the server doesn't send the id, it returns an empty text. */
export const requestId = async (options: RequestOptions) => String(await requestData(options) ?? '')
/** Returns the record. If there is none, this throws, so that the page can say that the record no longer exists. */
export function requireRecord<Data>(record: Data | undefined, url?: string) {
  if (!record) throw createMissingError(url)
  return record
}
export const requestRecord = async <Data extends AsRead<Data>>(options: RequestOptions) =>
  requireRecord(await requestData<Data>(options), options.url)
/** Loads a list. If the server sends none, the list is empty. */
export async function requestList<Row extends AsRead<Row>>(options: RequestOptions) {
  checkIfListLate(options)
  return asList<Row>(await requestData({ ...options, isReadOnly: true }))
}

/**
 * Returns one page of a list. Some servers send no `total`, and any of their pages may have fewer rows than the app asked for. Set
 * `endsEmpty` for them. Then only an empty page ends the list.
 */
export async function requestPage<Row extends AsRead<Row>>(options: RequestOptions, { endsEmpty = false } = {}): Promise<ApiPage<Row>> {
  checkIfListLate(options)
  const reply = await request({ ...options, isReadOnly: true })
  const found = asRecord<ApiPage<Row> & { records: Row[] }>((reply as Partial<ApiPage<Row>>).rows ? reply : reply.data)
  const [rows, total] = [asList<Row>(found.rows ?? found.records), Number(found.total) || 0]
  return { ...reply, rows, total, isEnd: endsEmpty ? !rows.length : undefined }
}

/**
 * Sends texts whose content the server checks, such as a post for the neighbours. If the server refuses a text, its answer still has the
 * code of a success. This function turns such an answer into a failure.
 */
export async function requestAccepted(options: RequestOptions) {
  const { success, message } = asRecord<{ success: boolean, message: string }>(await requestData(options))
  if (success === true || !message) return
  toast(message)
  throw new ApiError({ code: 'REFUSED', msg: message })
}

/**
 * Sends a call to the server. If the call fails, this rejects with an `ApiError`, and the user gets a message, unless the options or
 * `quietly` hide it.
 */
export async function request<Data = unknown>(options: RequestOptions): Promise<ApiResult<Data>> {
  const token = currentToken.value
  const quiet = options.quiet || hiddenNow === 'failures'
  const isHidden = quiet || hiddenNow === 'words'
  const showError: ShowError = (error, text = error.msg) => {
    if (isHidden) error.hiddenText = text
    // If data can't be loaded, this message waits until the user has read the message about their own action. Otherwise they could think
    // that their action has failed, and repeat it.
    else toast({ text, lowPriority: options.isReadOnly, isStillNeeded: () => !error.isQuiet })
    return error
  }
  const run = forThisUser(() => sendAndRead<Data>(options, token, quiet, showError))
  const answer = /put/i.test(options.method ?? '') ? sendInTurn(options, run, () => quiet || toast('上一次修改还在处理，请稍候')) : run()
  // A change counts if the server has accepted it, and also if there is no answer.
  const count = () => countUserChange(options.url)
  if (!quiet && !options.isReadOnly) answer.then(count, error => isUnanswered(error) && count())
  return answer
}

type ShowError = (error: ApiError, text?: string) => ApiError
async function sendAndRead<Data>(
  { latest, ...options }: RequestOptions, token: string, quiet: boolean, showError: ShowError,
): Promise<ApiResult<Data>> {
  const { id } = asRecord<{ id: string }>(options.data)
  if (latest && id) {
    const record = await latest(id).catch((error: ApiError) => {
      if (error.code === noRecord) showError(error)
      // Loading the latest record has failed, so the change was never sent.
      if (error.code === 'REQUEST_FAIL') error.code = 'NOT_SENT'
      throw error
    })
    options.data = writeBack({ ...record, ...options.data as object })
  }
  const task = send(options, token)
  if (!isGet(options)) void blockRestart(task.reply)
  const reply = await (usesToken(options) ? whileSignedIn(task) : task.reply).catch(error => throwNetworkError(error, showError))
  const body = readBody(reply, showError)
  if (body.code === 200) return body as ApiResult<Data>
  const isUnknown = String(body.code) === '2000'
  const error = new ApiError(isUnknown ? { code: body.code, msg: '未注册用户' } : body)
  // Calls without a token, such as a sign-in, treat 401 as a normal refusal.
  const isExpired = body.code === 401 && usesToken(options)
  if (isUnknown) appEvents.emit('userUnknown')
  else if (!isExpired) options.showErrorToast !== false && showError(error)
  else if (!quiet && askToSignIn(token)) endCalls()
  throw error
}

function throwNetworkError(error: HttpFailure, showError: ShowError): never {
  if (isCancelledCall(error)) throw error
  console.error(error.errMsg)
  void awaitServer(isServerReachable)
  throw showError(new ApiError({ code: 'REQUEST_FAIL', msg: lossText }, { cause: error }))
}

/** Turns a code that is a number, such as "200", into a number. Other codes are words, such as "REFUSED". */
const asCode = (code: unknown) => firstGiven(/^\d+$/.test(String(code)) ? Number(code) : code as string)

type Body = Pick<ApiError, 'code' | 'msg' | 'data'>
/** Only the code in the body tells whether a call has succeeded, not the HTTP status. An answer without a code comes from a proxy. */
function readBody(reply: HttpReply, showError: ShowError): Body {
  try {
    const answer = readAnswer(parseJson(reply.text))
    const code = asCode(answer?.code)
    if (code !== undefined) return { ...answer, code, msg: answer.msg || (code === 200 ? '' : '系统异常') }
  } catch {
    // The error is thrown below.
  }
  void awaitServer(isServerReachable)
  throw showError(new ApiError({ code: 'REQUEST_FAIL', msg: lossText }, { cause: reply }), '网络请求失败')
}

/** Ends all calls of a session that is over. Otherwise each of them would fail with the same message. */
export const endCalls = () => running.forEach(task => task.abort())
