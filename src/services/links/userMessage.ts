/*
 * Words the time of a message, sets the unread badges on two tabs and opens what a message leads
 * to. A target is first cleaned up, then tried as a contact, and after that treated as a single
 * sign-on address, a file, a web page or a page of the app.
 */
import type { UserMessage } from '@/api/message'
import { openInBrowser } from '@/platform/appLinks'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'
import { now as currentTime } from '@/platform/now'
import { setTabBadge } from '@/platform/pages'
import { decodeText, parseUrl } from '@/utils/urlQuery'
import { openContact } from './openContact'
import { openInWebview, openRoute, openSsoPage } from './openMenu'

export function formatMessageTime(time?: string, mode: 'preview' | 'list' = 'preview', instant = currentTime()) {
  // `dayjs(undefined)` would mean the current time, whereas null is invalid and leads to an empty
  // text.
  const at = dayjs(time || null)
  if (!at.isValid()) return ''
  const now = dayjs(instant)
  // `diff` drops the fraction, so 90 minutes later become 1 hour. A time in the future gives 0 or
  // less and reads as just now.
  const minutes = now.diff(at, 'minute')
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (mode === 'preview' && days < 7) {
    if (minutes < 1) return '刚刚'
    return minutes < 60 ? `${minutes}分钟前` : hours < 24 ? `${hours}小时前` : `${days}天前`
  }
  if (at.isSame(now, 'day')) return at.format('HH:mm')
  return at.format(at.isSame(now, 'year') ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
}

/**
 * A count that isn't a number becomes NaN, which isn't above 0, so no badge is shown.
 */
export const updateHomeMessageBadge = (count: unknown) => setTabBadge(0, Number(count) > 0)
export const updateMineMessageBadge = (count: unknown) => setTabBadge(3, Number(count) > 0)

/** A web address may be URL-encoded as a whole, or begin with "www.". */
function readTarget(path = '') {
  // Only an address whose "://" is itself encoded gets decoded. Decoding others would break
  // addresses nested in their queries.
  const target = /^https?%3A/i.test(path.trim()) ? decodeText(path.trim()) : path.trim()
  return /^www\./i.test(target) ? `https://${target}` : target
}

function openAddress(address: string, title?: string) {
  if (!/^https?:\/\//i.test(address)) return openRoute(address)
  const { pathname = '', search = '' } = parseUrl(address) ?? {}
  // The query is searched too, so "/get?file=a.pdf&x=1" also counts as a file.
  const isFile = /\.(?:pdf|docx?|xlsx?|pptx?|wps|et|zip|rar)(?:$|[?&])/i.test(pathname + search)
  // The app's own web view would stay blank.
  return isFile ? openInBrowser(address) : openInWebview(address, title)
}

type Target = Partial<Pick<UserMessage, 'path' | 'appId' | 'title'>>

export async function openMessageLink(message: Target | string, appId = '') {
  const target: Target = typeof message === 'string' ? { path: message } : message
  const path = readTarget(target.path)
  // The message's own app id goes before the one the caller passes.
  const client = target.appId || appId
  // Contacts must be tried first, because `openAddress` would take "tel:" for a route of the app.
  if (openContact(path)) return
  if (!path) toast('该消息暂不支持跳转')
  else if (!path.includes('sso-login')) await openAddress(path, target.title)
  else if (client) await openSsoPage({ appId: client, redirect: path, title: target.title })
  else toast('缺少 APP ID，无法 SSO 跳转')
}
