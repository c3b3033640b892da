import { onScopeDispose, ref, shallowRef, type ShallowRef } from 'vue'
import { back, onBackPress, onPageShow, pageStack, usePage } from '@/platform/pages'
import {
  allinpayMessage, isAllinpayFailed, isAllinpayLaunched, isAllinpayPaid, launchAllinpay,
} from '@/utils/allinpayPayment'
import type { PaymentChannel } from '@/utils/paymentChannels'
import { clearPendingPayment } from '@/utils/paymentFlow'
import { firstText, readAnswer } from '@/utils/paymentFlow/answers'
import { keepPendingPayment } from '@/utils/paymentFlow/pending'
import type { AllinpayCashierInit, CashierBack, CashierPendingRecord, CashierSuccess } from '@/utils/unifiedPayment/cashier'
import { wait } from '@/utils/wait'

export interface Notice {
  paid: boolean
  text: string
}

/** What the opener adds to a provider's parameters for the app alone. */
const ownFields = ['outTradeNo', '__outTradeNo', 'paid', 'data', 'code', 'msg', 'message', 'success']
const providerParams = (answer: object) => Object.fromEntries(Object.entries(answer).filter(([key]) => !ownFields.includes(key)))

/**
 * Runs the payments of one cashier: creates them, opens their app, and asks until it is known how they ended. The opener
 * hears of one end only: paid, or left.
 */
export function useCashier(terms: Readonly<ShallowRef<AllinpayCashierInit | undefined>>) {
  const page = usePage()
  const busy = ref<'creating' | 'asking'>()
  const notice = shallowRef<Notice>()
  /** The payment that lies with a provider. */
  let open: CashierPendingRecord | null = null
  let paid: CashierSuccess | undefined
  let ended = false

  function end() {
    if (ended) return
    ended = true
    const { entryChannel = '' } = terms.value ?? {}
    if (paid) page.opener.emit('paymentSuccess', paid)
    else page.opener.emit('paymentBack', { status: 'back', entryChannel, pending: Boolean(open) } satisfies CashierBack)
  }
  onScopeDispose(end)

  /** Closes the cashier, with whatever was opened over it meanwhile. */
  function leave() {
    end()
    void back(pageStack.length - pageStack.findIndex(({ id }) => id === page.id))
  }

  function forget() {
    open = null
    clearPendingPayment(terms.value!.pendingStorageKey)
  }

  function describe(answer: object, method: Pick<PaymentChannel, 'type' | 'channelCode'>): CashierSuccess {
    const { outTradeNo, entryChannel } = terms.value!
    const fields = readAnswer(answer)
    return {
      ...fields,
      outTradeNo: firstText(fields.outTradeNo, open?.outTradeNo, outTradeNo),
      message: allinpayMessage(fields),
      entryChannel,
      paymentMethod: method.type,
      channelCode: method.channelCode,
    }
  }

  /** Asks how the open payment stands; nobody's answer is "unknown". A paid one closes the cashier. */
  async function ask() {
    const { paymentMethod: type, payChannel: channelCode = '' } = open!
    try {
      const answer = await terms.value!.queryPaymentResult(open!) ?? {}
      if (ended) return 'left'
      if (isAllinpayPaid(answer)) {
        paid = describe(answer, { type: String(type), channelCode })
        forget()
        leave()
        return 'paid'
      }
      if (!isAllinpayFailed(answer)) return 'open'
      forget()
      return 'failed'
    } catch {
      return 'unknown'
    }
  }

  /** Asks every second for half a minute. The payment stays open after that, and is asked for when the page shows again. */
  async function follow() {
    if (busy.value) return
    busy.value = 'asking'
    for (let times = 0; times < 30 && open && !ended; times++) {
      const state = await ask()
      if (state === 'failed') fail()
      else if (state !== 'paid') await wait(state === 'unknown' ? 3000 : 1000)
    }
    busy.value = undefined
  }

  const fail = (text?: string) => void (notice.value = { paid: false, text: text || '支付未完成，请稍后重试' })

  async function pay(method: PaymentChannel) {
    if (busy.value) return
    busy.value = 'creating'
    try {
      // What was begun before may be paid by now: nobody pays twice, nor while that can't be known.
      if (open && ['paid', 'left', 'unknown'].includes(await ask())) return
      const { amount, entryChannel, createPayment } = terms.value!
      const { type, channelCode, payChannel } = method
      const answer = await createPayment({ method: type, channelCode, payChannel, amount, entryChannel, paymentMethod: method })
      if (isAllinpayPaid(answer)) tellPaid(answer, method)
      else if (!ended) launch(answer, method)
    } catch (error) {
      fail(allinpayMessage(error))
    } finally {
      busy.value = undefined
    }
    await follow()
  }

  function tellPaid(answer: object, method: PaymentChannel) {
    paid = describe(answer, method)
    if (open) forget()
    notice.value = { paid: true, text: paid.outTradeNo ? `订单${paid.outTradeNo}已完成支付` : '支付已完成' }
  }

  function launch(answer: object, { type, channelCode }: PaymentChannel) {
    const { pendingStorageKey, context, entryChannel, outTradeNo } = terms.value!
    const params = providerParams(answer)
    if (!Object.keys(params).length) throw new Error('未获取到通联支付参数')
    const number = firstText((answer as Partial<CashierSuccess>).outTradeNo, params.reqsn, outTradeNo)
    const record = keepPendingPayment(pendingStorageKey, {
      ...params, ...context, outTradeNo: number, payChannel: channelCode, paymentMethod: type, entryChannel,
    })
    open = record
    launchAllinpay(type, params).catch(error => refuse(record, error))
  }

  /** The app didn't open, or says that it didn't take the money. It may have done so all the same. */
  async function refuse(record: CashierPendingRecord, error: unknown) {
    if (isAllinpayLaunched(error) || open !== record) return
    const state = await ask()
    if (ended || (open && open !== record)) return
    if (open && state !== 'unknown') forget()
    fail(allinpayMessage(error))
  }

  /** An earlier visit left this payment open. */
  async function resume(record: CashierPendingRecord) {
    open = record
    busy.value = 'asking'
    await ask()
    busy.value = undefined
  }

  function closeNotice() {
    if (notice.value?.paid) leave()
    notice.value = undefined
  }

  onPageShow(() => {
    if (open && !notice.value) void follow()
  })
  // The server is just taking the money, or the password is being asked for.
  onBackPress(() => busy.value === 'creating')

  return { busy, notice, pay, resume, closeNotice }
}
