import { computed, ref, shallowRef, type ShallowRef } from 'vue'
import type { Notice } from '@/features/payment/parts/PaymentNotice.vue'
import { hideToast } from '@/platform/dialogs'
import { onPageShow } from '@/platform/pages'
import { allinpayMessage, isAllinpayLaunched, launchAllinpay, providerParams } from '@/services/payment/allinpayPayment'
import type { PaymentChannel } from '@/services/payment/paymentChannels'
import { clearPendingPayment, closedReason, isPaymentSuccess } from '@/services/payment/paymentFlow'
import { firstText } from '@/services/payment/paymentFlow/answers'
import { askPayment, type News } from '@/services/payment/paymentFlow/asking'
import { isUnderway } from '@/services/payment/paymentFlow/pending'
import type { ClosedOrder, UnknownPayment } from '@/services/payment/unifiedPayment/balance'
import type { AllinpayCashierInit, CashierPendingRecord } from '@/services/payment/unifiedPayment/cashier'
import { useOpener } from './useOpener'
import { useOpenPayment } from './useOpenPayment'

/** Creates payments, opens their apps and finds out how they end. */
export function useCashier(terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>) {
  const opener = useOpener(terms)
  /** The method for which the server is being asked. */
  const creating = shallowRef<PaymentChannel>()
  /** A payment was begun, and nobody has told yet whether it is paid. */
  const asking = ref(false)
  const notice = shallowRef<Notice>()
  let tries = 0
  /** Why the latest try failed, to be told once it is sure that it did. */
  let refusal = ''

  const open = useOpenPayment(terms, hear)
  const follow = () => (asking.value = open.follow())

  function hear({ status, answer }: News, payment: CashierPendingRecord) {
    const { pendingStorageKey } = terms.value!
    const isBalance = payment.payChannel === 'BALANCE'
    if (status === 'success') {
      opener.notePaid(answer!, payment.payChannel, payment.outTradeNo)
      return void opener.leave()
    }
    // The server may still be taking the balance, or the payment app be opening, unless it has refused to.
    const isEarly = (isBalance || !refusal) && isUnderway(pendingStorageKey, payment)
    asking.value = status === 'unknown' || (status === 'pending' && isEarly)
    if (asking.value) return
    if (status === 'fail' || isBalance) {
      open.stop()
      clearPendingPayment(pendingStorageKey)
    }
    if (closedReason(answer)) return leaveClosed(closedReason(answer))
    if (status === 'fail' || refusal) show('failed', refusal || '支付未完成，请稍后重试')
    refusal = ''
  }

  /** The order's own page shows how it stands; here every other try would fail. */
  function leaveClosed(reason: string) {
    opener.noteClosed(reason)
    void opener.leave()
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
    const isLatest = () => own === tries && !opener.isTold()
    creating.value = method
    refusal = ''
    try {
      if (!await isFree()) return void follow()
      open.stop()
      const { amount, entryChannel, createPayment } = terms.value!
      const { type, channelCode, payChannel } = method
      const created = await createPayment({ method: type, channelCode, payChannel, amount, entryChannel, paymentMethod: method })
      if (!isLatest()) return
      // The server had nothing to ask a provider for.
      if (isPaymentSuccess(created)) {
        opener.notePaid(created, method.channelCode)
        void opener.leave()
      } else launch(created, method, isLatest)
    } catch (error) {
      if (isLatest()) refuse(error)
    } finally {
      if (isLatest()) creating.value = undefined
    }
  }

  function launch(created: object, { type, channelCode }: PaymentChannel, isLatest: () => boolean) {
    const params = providerParams(created)
    if (!Object.keys(params).length) throw new Error('未获取到通联支付参数')
    const outTradeNo = firstText((created as { outTradeNo?: string }).outTradeNo, params.reqsn, terms.value!.outTradeNo)
    const noteOpened = open.keep(params, { outTradeNo, payChannel: channelCode })
    follow()
    void launchAllinpay(type, params).catch((refusal) => {
      if (!isAllinpayLaunched(refusal)) throw refusal
    }).then(() => {
      // The plug-in answers when the user is back.
      noteOpened(Date.now())
      if (isLatest()) follow()
    }, (refusal) => {
      noteOpened(undefined)
      if (isLatest()) refuse(refusal)
    })
  }

  /** The money may have been taken all the same: only the order knows. */
  function refuse(error: unknown) {
    const { cancelled, unknown, closed } = error as Partial<UnknownPayment & ClosedOrder> & { cancelled?: boolean }
    const text = allinpayMessage(error) || '支付未完成，请稍后重试'
    if (closed) return leaveClosed(text)
    // Who closes the keypad knows it, and chooses again.
    if (!cancelled) refusal = text
    if (unknown) {
      opener.noteUnknown()
      show('unknown', text)
    } else if (!follow() && !cancelled) {
      refusal = ''
      show('failed', text)
    }
  }

  function closeNotice() {
    if (notice.value?.state === 'unknown') void opener.leave()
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
