/** Reads what the server answers when a payment is created: WeChat's parameters, an address, or a provider's parameters. */
import { readJson } from '@/utils/readJson'
import { firstText } from './answers'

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

/** The parameters lie in the record itself or under one of its fields; they count only when they are complete. */
export function normalizeWxPayParams(source: unknown): WxPayParams | null {
  if (!isRecord(source)) return null
  for (const fields of [source, source.wxPayParams, source.payInfo, source.prepayInfo].filter(isRecord)) {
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

/** A provider's parameters: a record, or the JSON text of one. */
export function parsePaymentPayload(value: unknown) {
  const payload = typeof value === 'string' ? readJson<unknown>(value) : value
  return isRecord(payload) ? payload : undefined
}

/** How the user is to pay, as the server answers when a payment is created. */
export function readPayment(answer: unknown) {
  const data = isRecord(answer) ? answer.data : undefined
  const order = isRecord(data) ? data : {}
  const payment = isRecord(data) ? [data.paymentUrl, data.payUrl, data.url, data.bizContent].find(Boolean) : data
  const params = parsePaymentPayload(payment)
  const url = typeof payment === 'string' && isWebAddress(payment.trim()) ? payment.trim() : ''
  return {
    /** The order's own number counts for more than the provider's. */
    number: firstText(order.outTradeNo, order.tradeNo, order.orderNo, order.orderCode, params?.reqsn, params?.outTradeNo),
    wxPayParams: normalizeWxPayParams(order) ?? normalizeWxPayParams(params),
    url,
    params,
  }
}
export type CreatedPayment = ReturnType<typeof readPayment>
