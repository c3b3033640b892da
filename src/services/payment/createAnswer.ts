/** Reads the server's answer to a new payment: how the user can pay, or that the order is already paid. */
import { getOriginal } from '@/utils/answer'
import { readJson } from '@/utils/readJson'
import { firstText, readProviderState } from './answers'

type Fields = Record<string, unknown>

export interface WxPayParams {
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
}

const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)
const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

/** Finds WeChat's parameters in the record or in one of its fields. Returns null if a parameter is missing. */
export function normalizeWxPayParams(source: unknown): WxPayParams | null {
  if (!isRecord(source)) return null
  const given = getOriginal(source)
  for (const fields of [given, given.wxPayParams, given.payInfo, given.prepayInfo].filter(isRecord)) {
    const params = {
      timeStamp: firstText(fields.timeStamp, fields.timestamp),
      nonceStr: firstText(fields.nonceStr, fields.noncestr),
      package: firstText(fields.package, fields.pkg),
      signType: firstText(fields.signType, fields.sign_type, 'RSA'),
      paySign: firstText(fields.paySign, fields.paysign),
    }
    if (Object.values(params).every(Boolean)) return params
  }
  return null
}

/** Reads a provider's parameters from a record or its JSON text, without changing them, because the provider has signed them. */
export function parsePaymentPayload(value: unknown) {
  const payload = typeof value === 'string' ? readJson<unknown>(value) : value
  return isRecord(payload) ? getOriginal(payload) : undefined
}

/** The server's answer when a payment is created. */
export interface CreateAnswer {
  data?: unknown
  /** The number with which the app queries this payment. By default `readPayment` finds it in `data`. */
  number?: string
  /** `data` is the order's record, which may say "unpaid" for a moment after a successful payment from the balance. */
  holdsOrder?: boolean
}

/** Returns what is needed to pay: WeChat's parameters, a web address, or a provider's parameters. */
export function readPayment(answer: CreateAnswer) {
  const { data, number } = answer
  const order = isRecord(data) ? data : {}
  const payment = isRecord(data) ? [data.paymentUrl, data.payUrl, data.url, data.bizContent].find(Boolean) : data
  const params = parsePaymentPayload(payment)
  const url = typeof payment === 'string' && isWebAddress(payment.trim()) ? payment.trim() : ''
  return {
    /** The order's own number comes first, then the provider's number. */
    number: firstText(number, order.outTradeNo, order.tradeNo, order.orderNo, order.orderCode, params?.reqsn, params?.outTradeNo),
    wxPayParams: normalizeWxPayParams(order) ?? normalizeWxPayParams(params),
    url,
    params,
  }
}
export type CreatedPayment = ReturnType<typeof readPayment>

/** Whether the answer means that the order is already paid. */
export function isSettled(answer: CreateAnswer, fromBalance: boolean) {
  const { wxPayParams, url, params } = readPayment(answer)
  // If the answer contains a way to pay, the user still has to pay, even if another field says "paid".
  if (wxPayParams || url || params) return false
  if (!(fromBalance && answer.holdsOrder) && readProviderState(answer)?.status === 'failed') return false
  const route = isRecord(answer.data) ? firstText(answer.data.payRoute).toUpperCase() : ''
  // "ZERO" means that there was nothing to pay. Without a `payRoute`, a payment from the balance has succeeded, because the server takes
  // that money before it answers.
  return route ? ['ZERO', 'BALANCE'].includes(route) : fromBalance
}
