/**
 * Sends calls to the service. The app notes the calls with which the home begins. The next start sends them at once, while the app's
 * code still loads, so that their answers are there when the home needs them.
 */
import { envConfig } from '@/envConfig'
import { loadPicturesOf } from '@/platform/firstPictures'
import { http, type HttpReply, type HttpTask } from '@/platform/http'
import { listenForTime } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { asList } from '@/utils/shapes'
import { getLocalToken } from './localToken'
import type { RequestOptions } from './request'

const headersOf = ({ headers, header }: RequestOptions) => ({ ...headers, ...header })
export const usesToken = (options: RequestOptions) => headersOf(options).isToken !== false

/** Neither the browser nor a proxy may answer from its cache. */
const isFresh = ({ text, headers }: HttpReply) =>
  text.includes('"code"') && !headers.age && !headers['last-modified'] && !/max-age=[1-9]/.test(headers['cache-control'])

function sendNow(options: RequestOptions, token: string) {
  const { isToken, ...given } = headersOf(options)
  const hearTime = listenForTime()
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
  task.reply.then(reply => hearTime(isFresh(reply) ? reply.headers.date : ''), () => {})
  return task
}

/** A GET without its own headers: its answer depends only on its address and the session. */
type Question = Pick<RequestOptions, 'url' | 'data'>
const toQuestion = ({ url, data, params }: RequestOptions): Question => ({ url, data: data ?? params })
const isQuestion = (options: RequestOptions) => /^get$/i.test(options.method ?? 'get') && !Object.keys(headersOf(options)).length

const storageKey = 'firstCalls'
/** At the very first start nothing is noted yet, so it sends the calls of a guest's home. */
const guestCalls: Question[] = [{ url: '/app/service/queryServiceInfoList', data: { pageNum: 1, pageSize: 10, communityId: '' } }]
/** The calls that were sent ahead, by their text, until the first page is open. Equal calls share one answer. */
let first: Map<string, HttpTask> | undefined
const asked = new Map<string, Question>()

export function sendFirstCalls() {
  const token = getLocalToken()
  const known = asList<Question>(getStorage(storageKey) || guestCalls).filter(({ url }) => typeof url === 'string')
  first = new Map(known.map(question => [JSON.stringify(question), sendNow(question, token)]))
  // Failures reach the code that asks for this answer later. A guest's pictures load at once.
  first.forEach(({ reply }) => reply.then(({ text }) => void (token || loadPicturesOf(text)), () => {}))
}

export function endFirstCalls() {
  if (first) setStorage(storageKey, [...asked.values()])
  first = undefined
}

export function send(options: RequestOptions, token: string) {
  if (!first || !isQuestion(options)) return sendNow(options, token)
  const question = toQuestion(options)
  const text = JSON.stringify(question)
  const task = first.get(text) ?? sendNow(options, token)
  first.set(text, task)
  asked.set(text, question)
  return task
}
