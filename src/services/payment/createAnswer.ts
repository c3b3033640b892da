/** Reads the server's answer to a new payment: the order's number, and how to open the payment app. */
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

/** The provider has signed the parameters, so they must not change. */
export function parsePaymentPayload(value: unknown) {
  const payload = typeof value === 'string' ? readJson<unknown>(value) : value
  return isRecord(payload) ? getOriginal(payload) : undefined
}

export interface CreateAnswer {
  data?: unknown
  number?: string
  /** `data` is the order's record, which may say "unpaid" for a moment after a successful payment from the balance. */
  returnsOrder?: boolean
}

export function readPayment(answer: CreateAnswer) {
  const { data, number } = answer
  const order = isRecord(data) ? data : {}
  const payment = isRecord(data) ? [data.paymentUrl, data.payUrl, data.url, data.bizContent].find(Boolean) : data
  const params = parsePaymentPayload(payment)
  const url = typeof payment === 'string' && isWebAddress(payment.trim()) ? payment.trim() : ''
  return {
    number: firstText(number, order.outTradeNo, order.tradeNo, order.orderNo, order.orderCode, params?.reqsn, params?.outTradeNo),
    wxPayParams: normalizeWxPayParams(order) ?? normalizeWxPayParams(params),
    url,
    params,
  }
}
export type CreatedPayment = ReturnType<typeof readPayment>

export function isMoneyTaken(answer: CreateAnswer, fromBalance: boolean) {
  const { wxPayParams, url, params } = readPayment(answer)
  // If the answer contains a way to pay, the user still has to pay, even if another field says "paid".
  if (wxPayParams || url || params) return false
  if (!(fromBalance && answer.returnsOrder) && readProviderState(answer)?.status === 'failed') return false
  const route = isRecord(answer.data) ? firstText(answer.data.payRoute).toUpperCase() : ''
  // "ZERO" means that there was nothing to pay. Without a `payRoute`, a payment from the balance has succeeded, because the server takes
  // that money before it answers.
  return route ? ['ZERO', 'BALANCE'].includes(route) : fromBalance
}
