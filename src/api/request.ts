/** Calls the server, and tells the user if a call fails. */
import { appEvents } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import type { HttpFailure, HttpReply } from '@/platform/http'
import { blockRestart } from '@/platform/lifecycle'
import { readAnswer, writeBack, type AsRead } from '@/utils/answer'
import { parseJson } from '@/utils/parseJson'
import { asList, asRecord, firstGiven } from '@/utils/shapes'
import { sendInTurn } from './changesInTurn'
import { ApiError, createMissingError, failureKinds, isCancelledCall, isUnanswered, reportFailure, runsQuietly } from './failures'
import { forgetLosses, noteLoss } from './losses'
import { send, usesToken } from './send'
import { askToSignIn, endCalls, forThisUser, token as currentToken, whileSignedIn } from './token'
import { checkIfListLate, countUserChange } from './userChanges'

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
  /** If this is false, the caller has to tell the user when the server refuses the call. */
  showErrorToast?: boolean
  /** The app makes this call by itself, so the user isn't told if it fails. */
  quiet?: boolean
  /** The HTTP method doesn't tell this, because some servers cancel by GET and search by POST. */
  isReadOnly?: boolean
  /** For servers that need all fields: loads the current record, to which the app then adds the fields in `data`. */
  latest?: (id: string) => Promise<object>
}

export interface PageRequest {
  pageNum: number
  pageSize: number
}
/** Many servers return at most this many rows in one answer. */
export const maxPageSize = 50

export type QuietOption = Pick<RequestOptions, 'quiet'>

let mustBeChange = false
/**
 * In development, this fails if `send` begins by loading something. If such a load failed, the app would look on the server for a change
 * that it has never sent. Loads after the first `await` in `send` aren't noticed.
 */
export function startWithChange<Answer>(send: () => Answer) {
  mustBeChange = import.meta.env.DEV
  try {
    return send()
  } finally {
    mustBeChange = false
  }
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
  /** This is missing if `rows` and `total` show whether the list has ended. */
  isEnd?: boolean
}

const lossText = '网络异常，请检查网络'
const faultText = '系统异常'

/** A value such as ".." could lead to another endpoint. */
export const path = (texts: TemplateStringsArray, ...values: unknown[]) =>
  texts.reduce((all, text, index) => all + encodeURIComponent(String(values[index - 1])).replace(/^\.{1,2}$/, '-') + text)

export async function requestData<Data extends AsRead<Data>>(options: RequestOptions) {
  // If the id is missing from the address, the call would reach another endpoint.
  if (/\/(undefined)?$/.test(options.url)) throw createMissingError()
  return (await request<Data | undefined>({ isReadOnly: isGet(options), ...options })).data
}
export const requestId = async (options: RequestOptions) => String(await requestData(options) ?? '')
export function requireRecord<Data>(record: Data | undefined, url?: string) {
  if (!record) throw createMissingError(url)
  return record
}
export const requestRecord = async <Data extends AsRead<Data>>(options: RequestOptions) =>
  requireRecord(await requestData<Data>(options), options.url)
export async function requestList<Row extends AsRead<Row>>(options: RequestOptions) {
  checkIfListLate(options)
  return asList<Row>(await requestData({ ...options, isReadOnly: true }))
}

/** With `endsEmpty`, only an empty page ends the list, because some servers send short pages and no `total`. */
export async function requestPage<Row extends AsRead<Row>>(options: RequestOptions, { endsEmpty = false } = {}): Promise<ApiPage<Row>> {
  checkIfListLate(options)
  const reply = await request({ ...options, isReadOnly: true })
  const found = asRecord<ApiPage<Row> & { records: Row[] }>((reply as Partial<ApiPage<Row>>).rows ? reply : reply.data)
  const [rows, total] = [asList<Row>(found.rows ?? found.records), Number(found.total) || 0]
  return { ...reply, rows, total, isEnd: endsEmpty ? !rows.length : undefined }
}

/** For calls that report a refusal in the field `success`, and not in `code`. */
export async function requestAccepted(options: RequestOptions) {
  const { success, message } = asRecord<{ success: boolean, message: string }>(await requestData(options))
  if (success === true || !message) return
  toast(message)
  throw new ApiError({ code: failureKinds.refused, msg: message })
}

/** If the call fails, this function rejects with an `ApiError` and usually shows a message. */
export async function request<Data = unknown>(options: RequestOptions): Promise<ApiResult<Data>> {
  if (mustBeChange && options.isReadOnly) throw new Error(`"${options.url}" must be loaded in \`check\`, not in \`send\``)
  mustBeChange = false
  const token = currentToken.value
  const quiet = options.quiet || runsQuietly()
  const showError: ShowError = (error, text = error.msg) =>
    quiet ? Object.assign(error, { text, isQuiet: true }) : reportFailure(error, text, options.isReadOnly)
  const run = forThisUser(() => sendAndRead<Data>(options, token, quiet, showError))
  const answer = /put/i.test(options.method ?? '') ? sendInTurn(options, run, () => quiet || toast('上一次修改还在处理，请稍候')) : run()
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
      if (error.code === failureKinds.recordMissing) showError(error)
      // Loading the latest record has failed, so the change was never sent.
      if (error.code === failureKinds.unanswered) error.code = failureKinds.notSent
      throw error
    })
    options.data = writeBack({ ...record, ...options.data as object })
  }
  const task = send(options, token)
  if (!isGet(options)) void blockRestart(task.reply)
  const reply = await (usesToken(options) ? whileSignedIn(task) : task.reply).catch(error => throwNetworkError(error, options, showError))
  const body = readBody(reply, options, showError)
  forgetLosses(options)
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

function throwNetworkError(error: HttpFailure, options: RequestOptions, showError: ShowError): never {
  if (isCancelledCall(error)) throw error
  console.error(error.errMsg)
  noteLoss(options)
  throw showError(new ApiError({ code: failureKinds.unanswered, msg: lossText }, { cause: error }))
}

/** Some codes are words, such as "REFUSED". */
const asCode = (code: unknown) => firstGiven(/^\d+$/.test(String(code)) ? Number(code) : code as string)

type Body = Pick<ApiError, 'code' | 'msg' | 'data'>
/** Only the code in the body, not the HTTP status, tells whether a call has succeeded. An answer without a code comes from a proxy. */
function readBody(reply: HttpReply, options: RequestOptions, showError: ShowError): Body {
  try {
    const answer = readAnswer(parseJson(reply.text))
    const code = asCode(answer?.code)
    if (code !== undefined) return { ...answer, code, msg: answer.msg || (code === 200 ? '' : faultText) }
  } catch {
    // The error is thrown below.
  }
  noteLoss(options)
  const isFault = reply.status >= 400 && reply.text.trim()
  const error = new ApiError({ code: failureKinds.unanswered, msg: isFault ? faultText : lossText }, { cause: reply })
  throw showError(error, isFault ? faultText : '网络请求失败')
}
