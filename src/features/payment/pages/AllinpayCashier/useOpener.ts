import { onScopeDispose, type ShallowRef } from 'vue'
import { back, isInView, pageStack, usePage } from '@/platform/pages'
import { allinpayMessage } from '@/services/payment/allinpayPayment'
import { firstText, readAnswer } from '@/services/payment/paymentFlow/answers'
import type { AllinpayCashierInit, CashierBack, CashierSuccess } from '@/services/payment/unifiedPayment/cashier'

/** The page that opened the cashier. It hears one thing only: paid, or left. */
export function useOpener(terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>) {
  const page = usePage()
  let success: CashierSuccess | undefined
  let unknown = false
  let closed = ''
  let told = false
  let isLeaving = false

  function tell() {
    if (told) return
    told = true
    const { entryChannel = '' } = terms.value ?? {}
    if (success) page.opener.emit('paymentSuccess', success)
    else page.opener.emit('paymentBack', { status: 'back', entryChannel, unknown, closed } satisfies CashierBack)
  }
  onScopeDispose(tell)

  return {
    isTold: () => told || isLeaving,
    /** Keeps what to tell of a payment. */
    notePaid(answer: object, channelCode = '', outTradeNo = '') {
      const fields = readAnswer(answer)
      const { outTradeNo: known, entryChannel } = terms.value!
      success = {
        ...fields,
        outTradeNo: firstText(fields.outTradeNo, outTradeNo, known),
        message: allinpayMessage(fields),
        entryChannel,
        paymentMethod: channelCode.toLowerCase(),
        channelCode,
      }
    },
    noteUnknown: () => void (unknown = true),
    noteClosed: (reason: string) => void (closed = reason),
    /** Closes the cashier, with whatever was opened over it meanwhile, before the opener leads on. */
    async leave() {
      if (isLeaving) return
      isLeaving = true
      // The user may be on the way back already.
      await isInView(page)
      const place = pageStack.findIndex(({ id }) => id === page.id)
      if (place >= 0) void back(pageStack.length - place)
      tell()
    },
  }
}
