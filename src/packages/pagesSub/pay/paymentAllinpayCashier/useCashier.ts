import { onScopeDispose, ref, shallowRef, type ShallowRef } from 'vue'
import { hideToast } from '@/platform/dialogs'
import { back, onBackPress, onPageShow, pageStack, usePage } from '@/platform/pages'
import { allinpayMessage, isAllinpayLaunched, launchAllinpay, providerParams } from '@/services/payment/allinpayPayment'
import type { PaymentChannel } from '@/services/payment/paymentChannels'
import { isPaymentSuccess } from '@/services/payment/paymentFlow'
import { firstText, readAnswer } from '@/services/payment/paymentFlow/answers'
import type { AllinpayCashierInit, CashierBack, CashierPendingRecord, CashierSuccess } from '@/services/payment/unifiedPayment/cashier'
import { useOpenPayment } from './useOpenPayment'

export interface Notice {
  paid: boolean
  text: string
}

/** Creates payments, opens their apps and finds out how they end. The opener hears one thing only: paid, or left. */
export function useCashier(terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>) {
  const page = usePage()
  const busy = ref<'creating' | 'asking'>()
  const notice = shallowRef<Notice>()
  let success: CashierSuccess | undefined
  let told = false

  const open = useOpenPayment(terms, (answer, { outTradeNo, paymentMethod, payChannel }) => {
    success = describe(answer, String(paymentMethod), payChannel, outTradeNo)
    leave()
  })

  function describe(answer: object, paymentMethod: string, channelCode = '', outTradeNo = ''): CashierSuccess {
    const fields = readAnswer(answer)
    return {
      ...fields,
      outTradeNo: firstText(fields.outTradeNo, outTradeNo, terms.value!.outTradeNo),
      message: allinpayMessage(fields),
      entryChannel: terms.value!.entryChannel,
      paymentMethod,
      channelCode,
    }
  }

  function tellOpener() {
    if (told) return
    told = true
    const pending = Boolean(open.current()) || busy.value === 'creating'
    if (success) page.opener.emit('paymentSuccess', success)
    else page.opener.emit('paymentBack', { status: 'back', entryChannel: terms.value?.entryChannel ?? '', pending } satisfies CashierBack)
  }
  onScopeDispose(tellOpener)

  /** Closes the cashier, with whatever was opened over it meanwhile. */
  function leave() {
    if (told) return
    tellOpener()
    void back(pageStack.length - pageStack.findIndex(({ id }) => id === page.id))
  }

  /** A failed call has shown its toast, which may be wrong by now. */
  function show(paid: boolean, text: string) {
    hideToast()
    notice.value = { paid, text }
  }
  const fail = (text?: string) => show(false, text || '支付未完成，请稍后重试')

  async function follow() {
    if (busy.value || !open.current()) return
    busy.value = 'asking'
    if (await open.follow() === 'failed') fail()
    busy.value = undefined
  }

  async function pay(method: PaymentChannel) {
    if (busy.value) return
    busy.value = 'creating'
    try {
      // What was begun before may be paid by now: nobody pays twice, nor while that can't be known.
      if (open.current() && ['paid', 'unknown'].includes(await open.ask())) return
      const { amount, entryChannel, createPayment } = terms.value!
      const { type, channelCode, payChannel } = method
      const created = await createPayment({ method: type, channelCode, payChannel, amount, entryChannel, paymentMethod: method })
      if (isPaymentSuccess(created)) tellPaid(created, method)
      else if (!told) launch(created, method)
    } catch (error) {
      // Who closes the keypad knows it, and chooses again.
      if (!(error as { cancelled?: boolean }).cancelled) fail(allinpayMessage(error))
    } finally {
      busy.value = undefined
    }
    await follow()
  }

  /** The server had nothing to ask a provider for. */
  function tellPaid(created: object, { type, channelCode }: PaymentChannel) {
    open.forget()
    success = describe(created, type, channelCode)
    show(true, success.outTradeNo ? `订单${success.outTradeNo}已完成支付` : '支付已完成')
  }

  function launch(created: object, { type, channelCode }: PaymentChannel) {
    const params = providerParams(created)
    if (!Object.keys(params).length) throw new Error('未获取到通联支付参数')
    const outTradeNo = firstText((created as Partial<CashierSuccess>).outTradeNo, params.reqsn, terms.value!.outTradeNo)
    const payment = open.keep(params, { outTradeNo, payChannel: channelCode, paymentMethod: type })
    launchAllinpay(type, params).then(follow, error => refused(payment, error))
  }

  /** The app didn't open, or says that it took no money. It may have taken it all the same. */
  async function refused(payment: CashierPendingRecord, error: unknown) {
    if (open.current() !== payment) return
    if (isAllinpayLaunched(error)) return follow()
    const state = await open.ask()
    if (state === 'paid') return
    if (state === 'open') open.forget()
    fail(allinpayMessage(error))
  }

  /** An earlier visit left this payment open. */
  async function resume(payment: CashierPendingRecord) {
    open.resume(payment)
    busy.value = 'asking'
    await open.ask()
    busy.value = undefined
  }

  function closeNotice() {
    if (notice.value?.paid) leave()
    notice.value = undefined
  }

  onPageShow(follow)
  // The server is just taking the money, or the password is being asked for.
  onBackPress(() => busy.value === 'creating')

  return { busy, notice, pay, resume, closeNotice }
}
