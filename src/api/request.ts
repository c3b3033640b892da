/** The one way to the service API: adds what every call carries, and tells the user when one fails. */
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
  /** False leaves telling the user of a refusal to the caller. */
  showErrorToast?: boolean
  /** The app asks by itself, not for the user: a failure is only logged. */
  quiet?: boolean
  /** Changes nothing, whatever its method: the services cancel by GET, and ask by POST. */
  isQuestion?: boolean
  /**
   * For a service that takes a record back whole: reads the one with the id in `data`, which says only what changes in it. All else
   * goes back as it stands by then, since others may have decided about it while the user was writing.
   */
  latest?: (id: string) => Promise<object>
}

/** So many rows, from the page with this number on. */
export interface PageRequest {
  pageNum: number
  pageSize: number
}

export type Quietly = Pick<RequestOptions, 'quiet'>

/**
 * What the calls that begin now leave to whoever makes them. It holds while `ask` runs, up to its first `await`: what it needs
 * before its call, such as an encrypted text, is awaited outside.
 */
let untold: 'nothing' | 'words' | 'failures' = 'nothing'
const leaving = (what: typeof untold) => <Answer>(ask: () => Answer) => {
  const before = untold
  untold = what
  try {
    return ask()
  } finally {
    untold = before
  }
}
/** Asks by a function whose calls tell the user of failures, and lets them be quiet. */
export const quietly = leaving('failures')
/**
 * Says nothing yet of a failure: the caller may still find out what became of the call, or has better words. Nobody else tells it
 * then. It is the user's call all the same: they are asked to sign in again where that is what it takes.
 */
export const leaveFailureToCaller = leaving('words')

/** The kind of records that a call is about: "/app/userAddress". */
const resourceOf = (url: string) => url.split(/[/?]/, 3).join('/')
/**
 * So many changes has the user made since the app started, and the latest one then and there: what was asked for before may be as
 * it was.
 */
export const userChanges = { made: 0, at: -Infinity, resource: '' }
export const countUserChange = (url = '') =>
  void Object.assign(userChanges, { made: userChanges.made + 1, at: performance.now(), resource: resourceOf(url) })
/** So long after a change, in ms, a service may still tell what was before. */
export const settlingTime = 1500

let isListLate = false
const noteList = ({ url }: RequestOptions) =>
  void (isListLate ||= userChanges.resource === resourceOf(url) && performance.now() - userChanges.at < settlingTime)
/**
 * Asks, and tells whether a list in the answer may be late: the user has just changed one of its records. Only the calls count that
 * begin before the first `await` of `ask`.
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
  /** Missing where the rows and the `total` tell it. */
  isEnd?: boolean
}

/** Why a call has failed, as the service or the network says it. */
export class ApiError extends Error {
  code: number | string
  msg: string
  data?: unknown
  /** What the user would have read of it at once. */
  untold?: string

  constructor({ code, msg, data }: Pick<ApiError, 'code' | 'msg' | 'data'>, options?: ErrorOptions) {
    super(msg, options)
    this.code = code
    this.msg = msg
    this.data = data
  }
}

const lossText = '网络异常，请检查网络'
/** Nobody knows whether the server has done what it was asked: its answer is missing. */
export const isUnanswered = (error: unknown) => ['REQUEST_FAIL', 'REQUEST_ABORT'].includes(String((error as Partial<ApiError>).code))

/** The app itself has ended the call, with the session that it belonged to. */
export const isCalledOff = (error: unknown) => (error as Partial<ApiError>).code === 'REQUEST_ABORT'
/** What was left to the caller turns out to be a failure. */
export function tellFailure(error: unknown) {
  const { untold } = error as Partial<ApiError>
  if (untold) toast(untold)
}

const noRecord = 'NO_RECORD'
/** What was asked for isn't there. */
export const recordMissing = (url = '') => new ApiError({ code: noRecord, msg: '记录不存在' }, { cause: url })
/**
 * There is no such record, or this user may not see it. Nothing else that a service refuses with says so: in trouble, each has
 * words of its own.
 */
export const isRecordGone = ({ code, msg }: Partial<ApiError>) =>
  [noRecord, 403, 404].includes(code!) || /不存在|[未没]找到|找不到|已被?(删除|下架|撤[回销])|无权|权限|未绑定|不属于/.test(msg ?? '')

export const isServiceReachable = () => send({ url: '/app/navigation/config', headers: { isToken: false }, timeout: 5000 }, '').reply
  .then(({ text }) => text.includes('"code"'), () => false)
network.on('change', connected => void (connected || awaitService(isServiceReachable)))

/** What runs for the signed-in user. */
const running = new Set<HttpTask>()
/** Waits for the answer to a call, which ends with the session in which it has begun. */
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
// Nothing goes on in the name of whoever comes next. What a guest has asked for is for everybody.
watch([userNumber, currentToken], ([now], [before, formerToken]) => void (now !== before && formerToken && endCalls()), { flush: 'sync' })

/** The service no longer knows this token. Who has signed in since isn't asked to; answers whether the question is new. */
export const askToSignIn = (token: string) => token === currentToken.value && appEvents.isTaken('sessionExpired')

export const callOffError = () => new ApiError({ code: 'REQUEST_ABORT', msg: '请求已取消' })
/** For what waits before it acts: with another user there it doesn't act, and rejects like a call that has been ended. */
export function forThisUser<Args extends unknown[], Answer>(act: (...args: Args) => Promise<Answer>) {
  const isSameUser = createUserCheck()
  return (...args: Args) => isSameUser() ? act(...args) : Promise.reject(callOffError())
}

let tries = 0
/** For the ways to sign in. Who has tried last is in: an answer that comes after somebody else's try, or sign-in, is theirs no more. */
export const asLatestSignIn = <Args extends unknown[], Session>(ask: (...args: Args) => Promise<Session>) => async (...args: Args) => {
  const own = ++tries
  const isSameUser = createUserCheck()
  const session = await ask(...args)
  if (own !== tries || !isSameUser()) throw callOffError()
  return session
}

/** Writes values into a path, so that none of them can lead to another endpoint: dots lead upwards, however they are written. */
export const path = (texts: TemplateStringsArray, ...values: unknown[]) =>
  texts.reduce((all, text, index) => all + encodeURIComponent(String(values[index - 1])).replace(/^\.{1,2}$/, '-') + text)

/** For what is neither a list nor a record; the service may answer nothing. */
export async function requestData<Data extends AsRead<Data>>(options: RequestOptions) {
  // A link without the id names no record, and its call would reach something else.
  if (/\/(undefined)?$/.test(options.url)) throw recordMissing()
  return (await request<Data | undefined>({ isQuestion: isGet(options), ...options })).data
}
/** For what makes a record: answers its id, empty when the service tells none. */
export const requestId = async (options: RequestOptions) => String(await requestData(options) ?? '')
/** For a page that shows one record: none, as when it has been withdrawn meanwhile, is a failure that the page can tell. */
export function requireRecord<Data>(record: Data | undefined, url?: string) {
  if (!record) throw recordMissing(url)
  return record
}
export const requestRecord = async <Data extends AsRead<Data>>(options: RequestOptions) =>
  requireRecord(await requestData<Data>(options), options.url)
/** Always answers a list, also when the service has none. */
export async function requestList<Row extends AsRead<Row>>(options: RequestOptions) {
  noteList(options)
  return asList<Row>(await requestData({ ...options, isQuestion: true }))
}

/**
 * A page of rows; some resources wrap theirs in the reply's data, and some call them records. Where pages that aren't full are
 * followed by others, without a word of the `total`, only an empty one `endsEmpty`.
 */
export async function requestPage<Row extends AsRead<Row>>(options: RequestOptions, { endsEmpty = false } = {}): Promise<ApiPage<Row>> {
  noteList(options)
  const reply = await request({ ...options, isQuestion: true })
  const found = asRecord<ApiPage<Row> & { records: Row[] }>((reply as Partial<ApiPage<Row>>).rows ? reply : reply.data)
  const [rows, total] = [asList<Row>(found.rows ?? found.records), Number(found.total) || 0]
  return { ...reply, rows, total, isEnd: endsEmpty ? !rows.length : undefined }
}

/**
 * For what the service reads before it takes it, such as a post to the neighbours: a refusal comes with its reason inside a
 * successful answer. It is told and rejected like any other.
 */
export async function requestAccepted(options: RequestOptions) {
  const { success, message } = asRecord<{ success: boolean, message: string }>(await requestData(options))
  if (success === true || !message) return
  toast(message)
  throw new ApiError({ code: 'REFUSED', msg: message })
}

/** Rejects with an `ApiError`; by then the user has been told, so callers only end what they were doing. */
export async function request<Data = unknown>(options: RequestOptions): Promise<ApiResult<Data>> {
  const token = currentToken.value
  const quiet = options.quiet || untold === 'failures'
  const isLeft = quiet || untold === 'words'
  const tell: Tell = (error, text = error.msg) => {
    if (isLeft) error.untold = text
    // Who reads of a list that doesn't come, in place of what they have done, does it once more.
    else toast({ text, waits: options.isQuestion })
    return error
  }
  const run = forThisUser(() => ask<Data>(options, token, quiet, tell))
  const answer = /put/i.test(options.method ?? '') ? sendInTurn(options, run, () => quiet || toast('上一次修改还在处理，请稍候')) : run()
  // What was refused is as it was: nobody has to wait for it before they try again.
  const count = () => countUserChange(options.url)
  if (!quiet && !options.isQuestion) answer.then(count, error => isUnanswered(error) && count())
  return answer
}

type Tell = (error: ApiError, text?: string) => ApiError
async function ask<Data>({ latest, ...options }: RequestOptions, token: string, quiet: boolean, tell: Tell): Promise<ApiResult<Data>> {
  const { id } = asRecord<{ id: string }>(options.data)
  if (latest && id) {
    const record = await latest(id).catch((error: ApiError) => {
      if (error.code === noRecord) tell(error)
      // Nobody has to wonder whether the change has arrived, or to wait until it can't any more.
      if (error.code === 'REQUEST_FAIL') error.code = 'NOT_SENT'
      throw error
    })
    options.data = writeBack({ ...record, ...options.data as object })
  }
  const task = send(options, token)
  if (!isGet(options)) void holdRestart(task.reply)
  const reply = await (usesToken(options) ? whileSignedIn(task) : task.reply).catch(error => failed(error, tell))
  const body = readBody(reply, tell)
  if (body.code === 200) return body as ApiResult<Data>
  const isUnknown = String(body.code) === '2000'
  const error = new ApiError(isUnknown ? { code: body.code, msg: '未注册用户' } : body)
  // To a call that needs no session, a sign-in for one, it is a refusal like any other.
  const isExpired = body.code === 401 && usesToken(options)
  if (isUnknown) appEvents.emit('userUnknown')
  else if (!isExpired) options.showErrorToast !== false && tell(error)
  else if (!quiet && askToSignIn(token)) endCalls()
  throw error
}

function failed(error: HttpFailure, tell: Tell): never {
  if (isCalledOff(error)) throw error
  console.error(error.errMsg)
  void awaitService(isServiceReachable)
  throw tell(new ApiError({ code: 'REQUEST_FAIL', msg: lossText }, { cause: error }))
}

/** A number, but for words such as "REFUSED". */
const asCode = (code: unknown) => firstGiven(/^\d+$/.test(String(code)) ? Number(code) : code as string)

type Body = Pick<ApiError, 'code' | 'msg' | 'data'>
/** Only the body's code counts, whatever the HTTP status. An answer without one comes from somebody in between, not from the service. */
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

/** Without a session the other calls would only fail too, and tell the user each by itself. */
export const endCalls = () => running.forEach(task => task.abort())
