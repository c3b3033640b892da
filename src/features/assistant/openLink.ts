import { openInBrowser } from '@/platform/appLinks'
import { dial } from '@/platform/phone'
import { openRoute, ownPage } from '@/services/links/openMenu'
import { decodeText, parseUrl } from '@/utils/urlQuery'

/** Opens what a text of the assistant leads to: a page of the app, a call, a letter, or an outside page beside the app. */
export function openAssistantLink(target: string) {
  if (target.startsWith('/pages')) return openRoute(target)
  const page = ownPage(target)
  if (page) return openRoute(page)
  const url = parseUrl(target)
  if (url?.protocol === 'tel:') return dial(decodeText(url.pathname))
  if (url?.protocol === 'mailto:') location.href = url.href
  else if (/^https?:$/.test(url?.protocol ?? '')) openInBrowser(url!.href)
}
