/** Continues a payment after the mini-program has reloaded the app. */
import { payChannels } from '@/api/payWay'
import { hasLoginCode } from '@/platform/miniProgram'
import { onPageShow, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import type { PaymentPopup, PaymentPopupRef } from './types'

/** `visit` identifies the open page, and `given` holds the arguments of `pay`. */
interface Tapped { kind: string, visit: string, given: unknown[] }
const key = 'tappedPayment'

/** Replaces the real popup, because the user chose WeChat before the app was reloaded. */
const weixinPopup: PaymentPopup = {
  open: async ({ onlineChannelCode = 'WECHAT' }) =>
    ({ payChannel: payChannels.online, channelCode: onlineChannelCode, name: '', passwordVerified: false }),
}

/** The arguments of `pay` must be plain data, because the phone stores them. */
export function useResumedPayment(kind: string) {
  const { visit } = usePage()
  const tapped = Object(getStorage(key)) as Partial<Tapped>
  let payAgain = () => {}
  if (tapped.given && tapped.kind === kind && tapped.visit === visit) {
    removeStorage(key)
    onPageShow(() => {
      payAgain()
      payAgain = () => {}
    })
  }

  return <Arguments extends unknown[], Outcome>(pay: (popup: PaymentPopupRef, ...given: Arguments) => Promise<Outcome>) => {
    if (!isWeixinMiniProgram) return pay
    payAgain = () => void (hasLoginCode() && pay(weixinPopup, ...tapped.given as Arguments))
    return (popup: PaymentPopupRef, ...given: Arguments) => {
      setStorage(key, { kind, visit, given } satisfies Tapped)
      return pay(popup, ...given).finally(() => removeStorage(key))
    }
  }
}
