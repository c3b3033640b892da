import { computed, onScopeDispose, ref, shallowRef, type ShallowRef } from 'vue'
import { hideToast } from '@/platform/dialogs'
import { back, onPageShow, pageStack, usePage } from '@/platform/pages'
import { allinpayMessage, isAllinpayLaunched, launchAllinpay, providerParams } from '@/services/payment/allinpayPayment'
import type { PaymentChannel } from '@/services/payment/paymentChannels'
import { clearPendingPayment, isPaymentSuccess } from '@/services/payment/paymentFlow'
import { firstText, readAnswer } from '@/services/payment/paymentFlow/answers'
import { askPayment, type News } from '@/services/payment/paymentFlow/asking'
import { isUnderway } from '@/services/payment/paymentFlow/pending'
import type { UnknownPayment } from '@/services/payment/unifiedPayment/balance'
import type { AllinpayCashierInit, CashierBack, CashierPendingRecord, CashierSuccess } from '@/services/payment/unifiedPayment/cashier'
import { useOpenPayment } from './useOpenPayment'

export interface Notice {
  state: 'paid' | 'failed' | 'unknown'
  text: string
}

/** Creates payments, opens their apps and finds out how they end. The opener hears one thing only: paid, or left. */
export function useCashier(terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>) {
  const page = usePage()
  /** The method for which the server is being asked. */
  const creating = shallowRef<PaymentChannel>()
  /** A payment was begun, and nobody has told yet whether it is paid. */
  const asking = ref(false)
  const notice = shallowRef<Notice>()
  let tries = 0
  /** Why the latest try failed, to be told once it is sure that it did. */
  let refusal = ''
  let success: CashierSuccess | undefined
  let told = false

  const open = useOpenPayment(terms, hear)
  const follow = () => (asking.value = open.follow())

  function hear({ status, answer }: News, payment: CashierPendingRecord) {
    const { pendingStorageKey } = terms.value!
    const isBalance = payment.payChannel === 'BALANCE'
    if (status === 'success') {
      success = describe(answer!, payment.payChannel, payment.outTradeNo)
      return leave()
    }
    // The server may still be taking the balance, or the payment app be opening, unless it has refused to.
    const isEarly = (isBalance || !refusal) && isUnderway(pendingStorageKey, payment)
    asking.value = status === 'unknown' || (status === 'pending' && isEarly)
    if (asking.value) return
    if (status === 'fail' || isBalance) {
      open.stop()
      clearPendingPayment(pendingStorageKey)
    }
    if (status === 'fail' || refusal) show('failed', refusal || '支付未完成，请稍后重试')
    refusal = ''
  }

  function describe(answer: object, channelCode = '', outTradeNo = ''): CashierSuccess {
    const fields = readAnswer(answer)
    return {
      ...fields,
      outTradeNo: firstText(fields.outTradeNo, outTradeNo, terms.value!.outTradeNo),
      message: allinpayMessage(fields),
      entryChannel: terms.value!.entryChannel,
      paymentMethod: channelCode.toLowerCase(),
      channelCode,
    }
  }

  function tellOpener() {
    if (told) return
    told = true
    const unknown = notice.value?.state === 'unknown'
    if (success) page.opener.emit('paymentSuccess', success)
    else page.opener.emit('paymentBack', { status: 'back', entryChannel: terms.value?.entryChannel ?? '', unknown } satisfies CashierBack)
  }
  onScopeDispose(tellOpener)

  /** Closes the cashier, with whatever was opened over it meanwhile, before the opener leads on. */
  function leave() {
    if (told) return
    void back(pageStack.length - pageStack.findIndex(({ id }) => id === page.id))
    tellOpener()
  }

  /** A failed call has shown its toast, which may be wrong by now. */
  function show(state: Notice['state'], text: string) {
    hideToast()
    notice.value = { state, text }
  }

  /** What was begun before may be paid by now: nobody pays twice, nor while that can't be known. */
  async function isFree() {
    const earlier = open.find()
    if (!earlier) return true
    const news = await askPayment(() => terms.value!.queryPaymentResult(earlier))
    if (['success', 'unknown'].includes(news.status)) hear(news, earlier)
    return ['pending', 'fail'].includes(news.status)
  }

  async function pay(method: PaymentChannel) {
    if (creating.value || asking.value) return
    const own = ++tries
    const isLatest = () => own === tries && !told
    creating.value = method
    try {
      if (!await isFree()) return void follow()
      open.stop()
      const { amount, entryChannel, createPayment } = terms.value!
      const { type, channelCode, payChannel } = method
      const created = await createPayment({ method: type, channelCode, payChannel, amount, entryChannel, paymentMethod: method })
      if (!isLatest()) return
      if (isPaymentSuccess(created)) tellPaid(created, method)
      else launch(created, method, isLatest)
    } catch (error) {
      if (isLatest()) refuse(error)
    } finally {
      if (isLatest()) creating.value = undefined
    }
  }

  /** The server had nothing to ask a provider for. */
  function tellPaid(created: object, { channelCode }: PaymentChannel) {
    success = describe(created, channelCode)
    show('paid', success.outTradeNo ? `订单${success.outTradeNo}已完成支付` : '支付已完成')
  }

  function launch(created: object, { type, channelCode }: PaymentChannel, isLatest: () => boolean) {
    const params = providerParams(created)
    if (!Object.keys(params).length) throw new Error('未获取到通联支付参数')
    const outTradeNo = firstText((created as Partial<CashierSuccess>).outTradeNo, params.reqsn, terms.value!.outTradeNo)
    open.keep(params, { outTradeNo, payChannel: channelCode })
    follow()
    launchAllinpay(type, params).catch(error => isLatest() && !isAllinpayLaunched(error) && refuse(error))
  }

  /** The money may have been taken all the same: only the order knows. */
  function refuse(error: unknown) {
    const { cancelled, unknown } = error as Partial<UnknownPayment> & { cancelled?: boolean }
    const text = allinpayMessage(error) || '支付未完成，请稍后重试'
    // Who closes the keypad knows it, and chooses again.
    if (!cancelled) refusal = text
    if (unknown) show('unknown', text)
    else if (!follow() && !cancelled) {
      refusal = ''
      show('failed', text)
    }
  }

  function closeNotice() {
    if (notice.value && notice.value.state !== 'failed') leave()
    notice.value = undefined
  }

  /** Nobody has paid before a payment app opens, so the user needn't wait for a silent server. */
  const canChoose = computed(() => !asking.value && !creating.value?.paidOnCreate)
  function choose() {
    tries++
    creating.value = undefined
  }

  onPageShow(() => void (creating.value || follow()))

  return { creating, asking, notice, canChoose, choose, pay, follow, closeNotice }
}
