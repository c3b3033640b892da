/*
 * Sends calls to the server, and lets the read calls of a start go out early. sendFirstCalls sends
 * what an earlier start stored, or guestCalls, and keeps each task under the JSON text of its
 * call. Until endFirstCalls, send hands out that task for an equal call and notes the call, and
 * endFirstCalls stores the noted calls for the next start. Outside this period, send goes straight
 * to sendNow.
 */
import { envConfig } from '@/envConfig'
import { loadPicturesOf } from '@/platform/firstPictures'
import { http, type HttpReply, type HttpTask } from '@/platform/http'
import { noteServerAnswer } from '@/platform/network'
import { startTimeCorrection } from '@/platform/now'
import { getStorage, setStorage } from '@/platform/storage'
import { asList } from '@/utils/shapes'
import { getLocalToken } from './localToken'
import type { RequestOptions } from './request'

const headersOf = ({ headers, header }: RequestOptions) => ({ ...headers, ...header })
export const usesToken = (options: RequestOptions) => headersOf(options).isToken !== false

/** Other answers come from a proxy. */
export const isFromServer = ({ text }: HttpReply) => text.includes('"code"')
/** An answer from a cache may have an old date, so the app can't read the present time from it. */
const isFresh = ({ headers }: HttpReply) =>
  !headers.age && !headers['last-modified'] && !/max-age=[1-9]/.test(headers['cache-control'])

function sendNow(options: RequestOptions, token: string) {
  // isToken only steers this function, so it is taken out of the headers that are sent. The others
  // can replace the content type, but not the language, which comes after them.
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
  // The empty handler keeps this side branch from raising an unhandled rejection; callers still
  // see the failure through task.reply.
  task.reply.then((reply) => {
    if (isFromServer(reply)) noteServerAnswer()
    reportTime(isFromServer(reply) && isFresh(reply) ? reply.headers.date : '')
  }, () => {})
  return task
}

type ReadCall = Pick<RequestOptions, 'url' | 'data'>
/**
 * The order of url and data matters, because the JSON text of this object is the key in
 * firstTasks.
 */
const toReadCall = ({ url, data, params }: RequestOptions): ReadCall => ({ url, data: data ?? params })
/**
 * Stored calls keep no method or headers, so only a GET without headers can be repeated from them.
 */
const isReadCall = (options: RequestOptions) => /^get$/i.test(options.method ?? 'get') && !Object.keys(headersOf(options)).length

const storageKey = 'firstCalls'
/** The first start after the installation sends these calls, because none are stored yet. */
const guestCalls: ReadCall[] = [{ url: '/app/service/queryServiceInfoList', data: { pageNum: 1, pageSize: 10, communityId: '' } }]
let firstTasks: Map<string, HttpTask> | undefined
const sentCalls = new Map<string, ReadCall>()

export function sendFirstCalls() {
  const token = getLocalToken()
  const calls = asList<ReadCall>(getStorage(storageKey) || guestCalls).filter(({ url }) => typeof url === 'string')
  firstTasks = new Map(calls.map(call => [JSON.stringify(call), sendNow(call, token)]))
  firstTasks.forEach(({ reply }) => reply.then(({ text }) => void (token || loadPicturesOf(text)), () => {}))
}

export function endFirstCalls() {
  // If the user has to agree to the terms first, the home page hasn't sent anything yet.
  if (sentCalls.size) setStorage(storageKey, [...sentCalls.values()])
  firstTasks = undefined
}

export function send(options: RequestOptions, token: string) {
  if (!firstTasks || !isReadCall(options)) return sendNow(options, token)
  const call = toReadCall(options)
  const text = JSON.stringify(call)
  const task = firstTasks.get(text) ?? sendNow(options, token)
  // An equal call before endFirstCalls shares this task instead of sending a second request.
  firstTasks.set(text, task)
  sentCalls.set(text, call)
  return task
}
