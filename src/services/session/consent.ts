/** In the native shell, the services of other companies start only after the user has agreed to the terms. */
import { isAtHome } from '@/platform/firstPictures'
import { addNavigationGuard, findRoute, formatAddress, parseAddress, preloadPage, relaunch, type Address } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { host } from '@/platform/system'
import { store } from '@/store'

const agreedKey = 'PRIVACY_POLICY_AGREED'
const consentPage = '/pagesSub/login/harmonyPrivacy'
const pagesBeforeConsent = [consentPage, '/pagesSub/agreement/user-agreement', '/pagesSub/agreement/privacy-policy']

export const isConsentMissing = () => host === 'app' && !getStorage(agreedKey)

let markGiven = () => {}
export const consent = new Promise<void>(resolve => (markGiven = resolve))

export function giveConsent() {
  setStorage(agreedKey, true)
  markGiven()
}

/** The consent page opens `url` after the user has agreed. */
function mayOpen(target: Address) {
  if (!isConsentMissing() || pagesBeforeConsent.includes(`/${target.path}`)) return true
  void relaunch(consentPage, { url: formatAddress(target) })
  return false
}

/** Call this before the first page opens. */
export async function prepareConsent() {
  if (!isConsentMissing()) return markGiven()
  // Who is signed in has agreed at the sign-in.
  if (store.token) return giveConsent()
  addNavigationGuard(mayOpen)
  // While a page loads, the back key or a link can open the home page in its place.
  await preloadPage(consentPage)
  const path = `/${findRoute(parseAddress(location.hash).path)?.path}`
  // After a reload, the consent page is below the agreement.
  if (path === consentPage || (history.state && pagesBeforeConsent.includes(path))) return
  const url = isAtHome() ? undefined : location.hash.slice(1)
  history.replaceState(null, '', `#${formatAddress(parseAddress(consentPage, { url }))}`)
}
