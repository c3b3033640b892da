/**
 * Sends calls to the server. The app stores which calls the first page has made. The next start sends the same calls at once, while the
 * app's code is still loading. So their answers are there when the page needs them.
 */
import { envConfig } from '@/envConfig'
import { loadPicturesOf } from '@/platform/firstPictures'
import { http, type HttpReply, type HttpTask } from '@/platform/http'
import { startTimeCorrection } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { asList } from '@/utils/shapes'
import { getLocalToken } from './localToken'
import type { RequestOptions } from './request'

const headersOf = ({ headers, header }: RequestOptions) => ({ ...headers, ...header })
export const usesToken = (options: RequestOptions) => headersOf(options).isToken !== false

/**
 * Whether the answer comes from the server itself, not from the cache of the browser or a proxy. Only then its date is the present time.
 */
const isFresh = ({ text, headers }: HttpReply) =>
  text.includes('"code"') && !headers.age && !headers['last-modified'] && !/max-age=[1-9]/.test(headers['cache-control'])

function sendNow(options: RequestOptions, token: string) {
  const { isToken, ...given } = headersOf(options)
  const reportTime = startTimeCorrection()
  const task = http({
    url: envConfig.BASE_URL + options.url.replace(/^\/+/, ''),
    method: (options.method ?? 'GET').toUpperCase(),
    headers: {
      'content-type': 'application/json',
      ...(token && isToken !== false && { [envConfig.TOKEN_NAME]: envConfig.TOKEN_PREFIX + token }),
      ...(given as Record<string, string>),
      'content-language': 'zh_CN',
    },
    data: options.data ?? options.params,
    timeout: options.timeout || 20000,
    withCredentials: true,
  })
  task.reply.then(reply => reportTime(isFresh(reply) ? reply.headers.date : ''), () => {})
  return task
}

/** A GET without headers of its own. Two such calls with the same address and values have the same answer. */
type ReadCall = Pick<RequestOptions, 'url' | 'data'>
const toReadCall = ({ url, data, params }: RequestOptions): ReadCall => ({ url, data: data ?? params })
const isReadCall = (options: RequestOptions) => /^get$/i.test(options.method ?? 'get') && !Object.keys(headersOf(options)).length

const storageKey = 'firstCalls'
/** The calls of a guest's home. The very first start sends these, since no calls are stored yet. */
const guestCalls: ReadCall[] = [{ url: '/app/service/queryServiceInfoList', data: { pageNum: 1, pageSize: 10, communityId: '' } }]
/**
 * The calls that were sent early, by their address and values as JSON. Equal calls share one answer. This is empty again when the first
 * page is open.
 */
let first: Map<string, HttpTask> | undefined
const sentCalls = new Map<string, ReadCall>()

export function sendFirstCalls() {
  const token = getLocalToken()
  const known = asList<ReadCall>(getStorage(storageKey) || guestCalls).filter(({ url }) => typeof url === 'string')
  first = new Map(known.map(question => [JSON.stringify(question), sendNow(question, token)]))
  // A failure is handled later, by the code that needs this answer. For a guest, the pictures in the answer load at once.
  first.forEach(({ reply }) => reply.then(({ text }) => void (token || loadPicturesOf(text)), () => {}))
}

export function endFirstCalls() {
  if (first) setStorage(storageKey, [...sentCalls.values()])
  first = undefined
}

export function send(options: RequestOptions, token: string) {
  if (!first || !isReadCall(options)) return sendNow(options, token)
  const question = toReadCall(options)
  const text = JSON.stringify(question)
  const task = first.get(text) ?? sendNow(options, token)
  first.set(text, task)
  sentCalls.set(text, question)
  return task
}
