import { hasLoginCode } from '@/platform/miniProgram'
import { onPageShow, usePage } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import type { PaymentPopup, PaymentPopupRef } from './types'

/** What somebody pays for, by its kind and what else its payment needs, and on which visit to its page. */
interface Tapped { kind: string, visit: string, order: unknown[] }
const key = 'tappedPayment'

/** The user has chosen already: only who pays by WeChat is asked for a login code. */
const chosen: PaymentPopup = {
  open: async ({ onlineChannelCode = 'WECHAT' }) => ({ payChannel: 1, channelCode: onlineChannelCode, name: '', passwordVerified: false }),
}

/**
 * The mini-program may load the app anew to tell who pays. The payment then goes on by itself, on the page where it was tapped:
 * `pay` gets again what it was called with, which has to be plain data.
 */
export function useGoingOn(kind: string) {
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
