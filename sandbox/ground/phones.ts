/** The phones on which people are signed in, and the notifications that wait for them. */
import type { IncomingHttpHeaders } from 'node:http'
import type { Sandbox } from '../http.ts'
import { escapeHtml, greeting, sendPage } from '../sites/webPage.ts'
import { perWorld, type World } from '../world.ts'

export interface Notification {
  msg_id: string
  title: string
  content: string
  /** As the service sends it: encoded JSON. */
  n_extras: string
}

interface Phone { userId: string, waiting: Notification[] }
const phonesOf = perWorld(() => new Map<string, Phone>())
const phoneId = ({ cookie = '' }: IncomingHttpHeaders) => /(?:^|; )phone=(\w+)/.exec(cookie)?.[1]

/** Who signs in on a phone gets their notifications there, and the one before no longer does. */
export function usePhone(world: World, userId: string, headers: IncomingHttpHeaders) {
  const id = phoneId(headers)
  if (id && phonesOf(world).get(id)?.userId !== userId) phonesOf(world).set(id, { userId, waiting: [] })
}

let count = 0

/** Shows a notification on every phone of a user; a tap opens `path`. */
export function notify(world: World, userId: string, title: string, content: string, path = '') {
  const n_extras = encodeURIComponent(JSON.stringify({ path }))
  const notification: Notification = { msg_id: `${Date.now()}${++count}`, title, content, n_extras }
  for (const phone of phonesOf(world).values()) if (phone.userId === userId) phone.waiting.push(notification)
}

/** The time goes on in some families by itself: they do it whenever a phone looks for news. */
export const whenAskedOf = perWorld(() => new Set<() => void>())

export function phones({ world, site }: Sandbox) {
  site('/push', (request, response) => {
    whenAskedOf(world).forEach(goOn => goOn())
    const phone = phonesOf(world).get(phoneId(request.headers) ?? '')
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    response.end(JSON.stringify(phone?.waiting.splice(0) ?? []))
  })

  /** A phone's lock screen: what is tapped here starts the app anew. */
  site('/lockscreen', (_request, response, { searchParams }) => {
    const title = searchParams.get('title') ?? '服务人员已接单'
    const content = searchParams.get('content') ?? '点按查看订单'
    const path = searchParams.get('path') ?? '/pages/car/order'
    const message = { msg_id: String(Date.now()), n_extras: encodeURIComponent(JSON.stringify({ path })) }
    sendPage(response, '锁屏', greeting('锁屏', '应用没有运行时收到的通知。点按它，应用会打开对应的页面。')
    + `<a class="card" href="/?notification=${encodeURIComponent(JSON.stringify(message))}"><strong>${escapeHtml(title)}</strong><br><small>${escapeHtml(content)}</small></a>`)
  })
}
