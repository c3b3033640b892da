/*
 * Plays the carrier's login on a simulated phone screen. `login` waits for that screen's answer,
 * and `close` ends the wait from outside by answering `undefined`.
 */
import { carrierCodes, type AuthorisationPage, type CarrierFailure } from '../carrierLogin'
import { onAnyPage, phoneScreens } from '../dialogs'
import { lazyComponent } from '../lazyComponent'

const CarrierScreen = lazyComponent(() => import('./CarrierScreen.vue'))

export const needsTap = true

export async function preLogin() {}

export async function login(page: AuthorisationPage) {
  const choice = await onAnyPage.showPhoneScreen<'agreed' | 'otherWay'>(CarrierScreen, { page })
  if (choice === 'agreed') return { simCard: 'simulated' }
  // Without a choice, as after `close`, the failure counts as a closed page.
  throw { code: choice ? carrierCodes.otherWay : carrierCodes.pageClosed, msg: '用户未授权' } satisfies CarrierFailure
}

export async function close() {
  phoneScreens.find(({ options }) => options.component === CarrierScreen)?.answer(undefined)
}
