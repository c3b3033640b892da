import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { store } from '@/store'
import { encrypt } from '@/utils/crypto/encrypt'
import { appendUrlQuery, parseUrl, readWebAddress } from '@/utils/urlQuery'
import { hostQuery } from './protocol'

/** A site that finds its own pages behind a "#" is asked for its first one. A file, a page by its name too, has no others inside. */
function withFirstPage(address: string) {
  if (address.includes('#') || /\.[a-z][a-z\d]*$/i.test(parseUrl(address)?.pathname ?? '')) return address
  return address.replace(/^([^?]*?)\/?(\?.*)?$/s, (_, before: string, query = '') => `${before}/${query}#/`)
}

/**
 * An outside page's address with what tells it that it shows inside the app. The service's own pages also know the user,
 * by a number that only the service can read; no other site gets it.
 */
export async function decorateWebviewUrl(given: string) {
  const url = readWebAddress(given)
  if (!/^https?:/i.test(url)) return url
  const { phonenumber } = store.userInfo
  // Right after a start the service may still have to say that it trusts this site by now.
  if (phonenumber && !isTrustedPageUrl(url)) await waitForSecurityConfig()
  const userPhone = phonenumber && isTrustedPageUrl(url) && await encrypt(phonenumber).catch(() => '')
  return withFirstPage(appendUrlQuery(url, { ...(userPhone && { userPhone }), ...hostQuery }))
}
