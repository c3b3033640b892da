import { isTrustedPageUrl } from '@/services/links/trustedSites'
import { store } from '@/store'
import { encrypt } from '@/utils/crypto/encrypt'
import { appendUrlQuery, readWebAddress } from '@/utils/urlQuery'
import { hostQuery } from './protocol'

/**
 * An outside page's address with what tells it that it shows inside the app. The service's own pages also know the user,
 * by a number that only the service can read; no other site gets it.
 */
export async function decorateWebviewUrl(given: string) {
  const url = readWebAddress(given)
  if (!/^https?:/i.test(url)) return url
  const { phonenumber } = store.userInfo
  const userPhone = phonenumber && isTrustedPageUrl(url) && await encrypt(phonenumber).catch(() => '')
  return appendUrlQuery(url, { ...(userPhone && { userPhone }), ...hostQuery })
}
