import { hasLoginCode } from '@/platform/miniProgram'
import { onPageShow, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import type { PaymentPopup, PaymentPopupRef } from './types'

/** The payment that the user has begun: its kind, the visit to its page, and the arguments of `pay`. */
interface Tapped { kind: string, visit: string, order: unknown[] }
const key = 'tappedPayment'

/** Stands for the popup, since the user has chosen already: only a payment by WeChat needs a login code. */
const chosen: PaymentPopup = {
  open: async ({ onlineChannelCode = 'WECHAT' }) => ({ payChannel: 1, channelCode: onlineChannelCode, name: '', passwordVerified: false }),
}

/**
 * The mini-program may load the app again to hand over a login code. The payment then goes on by itself on its page: `pay` is called
 * again with the same arguments, which must be plain data.
 */
export function useResumedPayment(kind: string) {
  const { visit } = usePage()
  const tapped = Object(getStorage(key)) as Partial<Tapped>
  let goOn = () => {}
  if (tapped.kind === kind && tapped.visit === visit) {
    removeStorage(key)
    onPageShow(() => {
      goOn()
      goOn = () => {}
    })
  }

  return <Order extends unknown[], Outcome>(pay: (popup: PaymentPopupRef, ...order: Order) => Promise<Outcome>) => {
    if (!isWeixinMiniProgram) return pay
    goOn = () => void (hasLoginCode() && pay(chosen, ...tapped.order as Order))
    return (popup: PaymentPopupRef, ...order: Order) => {
      setStorage(key, { kind, visit, order } satisfies Tapped)
      return pay(popup, ...order).finally(() => removeStorage(key))
    }
  }
}
