/*
 * Holds waiting notifications for each phone, which is known by its cookie. `assignPhone` ties a
 * phone to a user, `notify` adds to the queues of that user's phones, and `/push` hands a phone
 * its queue. `/lockscreen` shows a notification whose link opens the app.
 */
import type { IncomingHttpHeaders } from 'node:http'
import type { Sandbox } from '../http.ts'
import { escapeHtml, headerCard, sendPage } from '../sites/webPage.ts'
import { perWorld, type World } from '../world.ts'

export interface Notification {
  msg_id: string
  title: string
  content: string
  /** The server sends this as URL-encoded JSON. */
  n_extras: string
}

interface Phone { userId: string, waiting: Notification[] }
const phonesOf = perWorld(() => new Map<string, Phone>())
/**
 * The name must stand at the start or after "; ", so a cookie called "telephone" doesn't match.
 */
const phoneId = ({ cookie = '' }: IncomingHttpHeaders) => /(?:^|; )phone=(\w+)/.exec(cookie)?.[1]

export function assignPhone(world: World, userId: string, headers: IncomingHttpHeaders) {
  const id = phoneId(headers)
  // A new user starts with an empty queue and doesn't see the former user's notifications. For the
  // same user, the queue is kept.
  if (id && phonesOf(world).get(id)?.userId !== userId) phonesOf(world).set(id, { userId, waiting: [] })
}

/**
 * Tells apart ids made within the same millisecond.
 */
let count = 0

export function notify(world: World, userId: string, title: string, content: string, path = '') {
  const n_extras = encodeURIComponent(JSON.stringify({ path }))
  const notification: Notification = { msg_id: `${Date.now()}${++count}`, title, content, n_extras }
  // If the user has no phone yet, the notification is lost.
  for (const phone of phonesOf(world).values()) if (phone.userId === userId) phone.waiting.push(notification)
}

export const timedUpdatesOf = perWorld(() => new Set<() => void>())

export function phones({ world, site }: Sandbox) {
  site('/push', (request, response) => {
    timedUpdatesOf(world).forEach(updateRecords => updateRecords())
    const phone = phonesOf(world).get(phoneId(request.headers) ?? '')
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    // `splice(0)` empties the queue while reading it, so each notification is delivered once. An
    // unknown phone gets an empty list.
    response.end(JSON.stringify(phone?.waiting.splice(0) ?? []))
  })

  site('/lockscreen', (_request, response, { searchParams }) => {
    const title = searchParams.get('title') ?? '服务人员已接单'
    const content = searchParams.get('content') ?? '点按查看订单'
    const path = searchParams.get('path') ?? '/pages/car/order'
    const message = { msg_id: String(Date.now()), n_extras: encodeURIComponent(JSON.stringify({ path })) }
    sendPage(response, '锁屏', headerCard('锁屏', '应用没有运行时收到的通知。点按它，应用会打开对应的页面。')
    + `<a class="card" href="/?notification=${encodeURIComponent(JSON.stringify(message))}">`
    + `<strong>${escapeHtml(title)}</strong><br><small>${escapeHtml(content)}</small></a>`)
  })
}
