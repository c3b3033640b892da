/** Opens the cashier: the page where the user picks a method and pays through its provider, or from the balance. */
import { push, type OpenedPage } from '@/platform/pages'
import { payableHere } from '@/services/payment/allinpayPayment'
import { ALLINPAY_METHODS, getPaymentChannel, type PaymentChannel } from '@/services/payment/paymentChannels'
import type { PaymentAnswer, PendingPayment } from '@/services/payment/paymentFlow'
import { findOpenPayment, tellEnd } from '@/services/payment/paymentFlow/pending'
import { cashierPath } from '@/services/payment/paymentFlow/results'

/** What the user confirmed in the cashier. */
interface CashierPaymentRequest {
  /** "wechat", "alipay", "unionpay" or "balance". */
  method: string
  channelCode: string
  payChannel: number
  amount: number
  entryChannel: string
  paymentMethod: PaymentChannel
}

/** A payment that the cashier has handed to a provider, as it is kept and asked for. */
export interface CashierPendingRecord extends PendingPayment {
  entryChannel: string
  [field: string]: unknown
}

/** The message "initAllinpayPaymentCashier" to the page. */
export interface AllinpayCashierInit {
  /** Yuan. */
  amount: number
  title: string
  /** The heading of the methods. */
  subtitle: string
  /** Who opened it: a payment scene, "pfp", "bridge". */
  entryChannel: string
  outTradeNo: string
  selectedMethod: string
  pendingStorageKey: string
  /** Begins the payment: answers the provider's parameters, or a paid order. */
  createPayment: (request: CashierPaymentRequest) => Promise<object>
  /** Tells whether it is paid. */
  queryPaymentResult: (record: CashierPendingRecord) => Promise<PaymentAnswer>
  /** Seconds until the order is given up; shown when it is there. */
  timeLeft?: number
  paymentMethods: PaymentChannel[]
  /** Kept with the payment, for whoever settles it later. */
  context: Partial<PendingPayment>
}

type Calls = Pick<AllinpayCashierInit, 'createPayment' | 'queryPaymentResult'>

export interface CashierOptions extends Calls, Partial<Omit<AllinpayCashierInit, 'paymentMethods' | keyof Calls>> {
  paymentMethods?: (string | (Partial<PaymentChannel> & { type: string }))[]
  /** Tells the user; until that is done, the payment is kept for an app that starts anew. */
  onSuccess?: (payload: CashierSuccess) => unknown
  onBack?: (payload: CashierBack) => void
  onChange?: (method: PaymentChannel) => void
  onFail?: (failure: unknown) => void
}

/** The fields of the answer by which the payment counts as paid, and: */
export interface CashierSuccess {
  outTradeNo: string
  /** The type of the method. */
  paymentMethod: string
  channelCode: string
  entryChannel: string
  [field: string]: unknown
}

export interface CashierBack {
  status: 'back'
  entryChannel: string
  /** The money may have been taken, and there is no order that could tell. */
  unknown: boolean
  /** Why nobody can pay the order any more; the user hasn't been told. */
  closed: string
}

type CashierEnd =
  | { type: 'paymentSuccess', payload: CashierSuccess }
  | { type: 'paymentBack', payload: CashierBack }
  | { type: 'navigateFail', payload: unknown }

const anyMethod = [...ALLINPAY_METHODS, 'balance']

export async function openAllinpayCashier(options: CashierOptions): Promise<CashierEnd> {
  const { pendingStorageKey = 'allinpay-cashier:pending-payment' } = options
  const given = (options.paymentMethods ?? []).map(method => typeof method === 'string' ? { type: method } : method)
  const known = given.filter(({ type }) => type)
  const offered = (known.length ? known : anyMethod.map(type => ({ type }))).map(own => getPaymentChannel(own.type, own))
  const payable = await payableHere(offered)
  const paymentMethods = payable.length ? payable : offered
  const init: AllinpayCashierInit = {
    amount: Number(options.amount) || 0,
    title: options.title || '通联支付收银台',
    subtitle: options.subtitle || '请选择支付方式',
    entryChannel: options.entryChannel ?? '',
    outTradeNo: options.outTradeNo ?? '',
    selectedMethod: (paymentMethods.find(({ type }) => type === options.selectedMethod) ?? paymentMethods[0]).type,
    paymentMethods,
    pendingStorageKey,
    context: options.context ?? {},
    createPayment: options.createPayment,
    queryPaymentResult: options.queryPaymentResult,
    timeLeft: options.timeLeft,
  }
  const { amount, title, entryChannel, selectedMethod } = init
  let page: OpenedPage
  try {
    page = await push(`/${cashierPath}`, {
      amount, title, entryChannel, selectedMethod, paymentMethods: paymentMethods.map(({ type }) => type).join(','),
    })
  } catch (failure) {
    options.onFail?.(failure)
    return { type: 'navigateFail', payload: failure }
  }
  return new Promise((resolve) => {
    page.channel.on('paymentSuccess', (payload: CashierSuccess) => {
      tellEnd(pendingStorageKey, findOpenPayment(pendingStorageKey, init.outTradeNo), () => options.onSuccess?.(payload))
      resolve({ type: 'paymentSuccess', payload })
    })
    page.channel.on('paymentBack', (payload: CashierBack) => {
      options.onBack?.(payload)
      resolve({ type: 'paymentBack', payload })
    })
    page.channel.on('paymentChange', (method: PaymentChannel) => options.onChange?.(method))
    page.channel.emit('initAllinpayPaymentCashier', init)
  })
}
