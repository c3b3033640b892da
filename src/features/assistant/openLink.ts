/*
 * Tries a target as an app page first, then as a contact, and hands it to the browser only if it
 * is http or https.
 */
import { openInBrowser } from '@/platform/appLinks'
import { openContact } from '@/services/links/openContact'
import { openRoute, toAppAddress } from '@/services/links/openMenu'
import { parseUrl } from '@/utils/urlQuery'

export function openAssistantLink(target: string) {
  if (target.startsWith('/pages')) return openRoute(target)
  const page = toAppAddress(target)
  if (page) return openRoute(page)
  const url = parseUrl(target)
  if (!openContact(target) && /^https?:$/.test(url?.protocol ?? '')) void openInBrowser(url!.href)
}
