import { hasLoginCode } from '@/platform/miniProgram'
import { onPageShow, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import type { PaymentPopup, PaymentPopupRef } from './types'

/** The payment that the user has begun. `visit` is the id of the visit to its page, `order` holds the arguments of `pay`. */
interface Tapped { kind: string, visit: string, order: unknown[] }
const key = 'tappedPayment'

/** Pays by WeChat without asking again. The user has already chosen it, since only WeChat needs a login code. */
const weixinPopup: PaymentPopup = {
  open: async ({ onlineChannelCode = 'WECHAT' }) => ({ payChannel: 1, channelCode: onlineChannelCode, name: '', passwordVerified: false }),
}

/**
 * The mini-program may load the app again to give it a login code. This interrupts a payment. The payment's page then calls `pay` again
 * with the same arguments. They must be plain data, since the phone stores them.
 */
export function useResumedPayment(kind: string) {
  const { visit } = usePage()
  const tapped = Object(getStorage(key)) as Partial<Tapped>
  let payAgain = () => {}
  if (tapped.kind === kind && tapped.visit === visit) {
    removeStorage(key)
    onPageShow(() => {
      payAgain()
      payAgain = () => {}
    })
  }

  return <Arguments extends unknown[], Outcome>(pay: (popup: PaymentPopupRef, ...order: Arguments) => Promise<Outcome>) => {
    if (!isWeixinMiniProgram) return pay
    payAgain = () => void (hasLoginCode() && pay(weixinPopup, ...tapped.order as Arguments))
    return (popup: PaymentPopupRef, ...order: Arguments) => {
      setStorage(key, { kind, visit, order } satisfies Tapped)
      return pay(popup, ...order).finally(() => removeStorage(key))
    }
  }
}
