import { openInBrowser } from '@/platform/appLinks'
import { dial } from '@/platform/phone'
import { openRoute } from '@/services/links/service-navigate'

/** Opens what a text of the assistant leads to: a page of the app, a call, a letter, or an outside page beside the app. */
export function openAssistantLink(target: string) {
  const { href, origin, hash } = new URL(target, location.href)
  const route = target.startsWith('/pages') ? target : origin === location.origin && hash.startsWith('#/pages') ? hash.slice(1) : ''
  if (route) return openRoute(route)
  if (/^tel:/i.test(target)) return dial(decodeURIComponent(target.slice('tel:'.length)))
  if (/^mailto:/i.test(target)) location.href = href
  else if (/^https?:/i.test(href)) openInBrowser(href)
}
