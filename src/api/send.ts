/**
 * How calls to the service go out. Those with which a start at the home begins are remembered, and the next start sends
 * them first of all, while the app's code is still on its way: whoever asks then finds the answer.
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

/** Not what a browser may have kept, nor what somebody in between says. */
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

/** A GET without headers of its own: only its address and the session decide about the answer. */
type Question = Pick<RequestOptions, 'url' | 'data'>
const toQuestion = ({ url, data, params }: RequestOptions): Question => ({ url, data: data ?? params })
const isQuestion = (options: RequestOptions) => /^get$/i.test(options.method ?? 'get') && !Object.keys(headersOf(options)).length

const storageKey = 'firstCalls'
/** The first start ever begins with what any guest's home asks. */
const guestCalls: Question[] = [{ url: '/app/service/queryServiceInfoList', data: { pageNum: 1, pageSize: 10, communityId: '' } }]
/** The questions of a start by their text, until its page is open. Each goes out once, however many parts ask it. */
let first: Map<string, HttpTask> | undefined
const asked = new Map<string, Question>()

export function sendFirstCalls() {
  const token = getLocalToken()
  const known = asList<Question>(getStorage(storageKey) || guestCalls).filter(({ url }) => typeof url === 'string')
  first = new Map(known.map(question => [JSON.stringify(question), sendNow(question, token)]))
  // Whoever asks hears of a failure. A guest sees at once what the answer is about.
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
