import { isTrustedPageUrl, waitForSecurityConfig } from '@/services/links/trustedSites'
import { store } from '@/store'
import { encrypt } from '@/utils/crypto/encrypt'
import { appendUrlQuery, parseUrl, readWebAddress } from '@/utils/urlQuery'
import { hostQuery } from './protocol'

/** Some sites need "#/" to show their first page. */
function withFirstPage(address: string) {
  if (address.includes('#') || /\.[a-z][a-z\d]*$/i.test(parseUrl(address)?.pathname ?? '')) return address
  return address.replace(/^([^?]*?)\/?(\?.*)?$/s, (_, before: string, query = '') => `${before}/${query}#/`)
}

export async function decorateWebviewUrl(given: string) {
  const url = readWebAddress(given)
  if (!/^https?:/i.test(url)) return url
  const { phonenumber } = store.userInfo
  // Right after a start the list of trusted sites may still be loading.
  if (phonenumber && !isTrustedPageUrl(url)) await waitForSecurityConfig()
  const userPhone = phonenumber && isTrustedPageUrl(url) && await encrypt(phonenumber).catch(() => '')
  return withFirstPage(appendUrlQuery(url, { ...(userPhone && { userPhone }), ...hostQuery }))
}
