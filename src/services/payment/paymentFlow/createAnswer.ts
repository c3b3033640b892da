/** Reads what the server answers when a payment is created: WeChat's parameters, an address, or a provider's parameters. */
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
export const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

export function parseRecord(text: string) {
  try {
    const value: unknown = JSON.parse(text)
    return isRecord(value) ? value : undefined
  } catch {
    return undefined
  }
}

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

const parseWxPayParamsText = (text: string) => text.trim().startsWith('{') ? normalizeWxPayParams(parseRecord(text)) : null

interface PayOrderResult extends Fields {
  outTradeNo: string
  orderCode: string
  paymentUrl: string
  wxPayParams: WxPayParams | null
  payMode: 'wx-native' | 'webview' | 'unknown'
}

export function normalizePayOrderResult(answer: unknown, fallbackOutTradeNo = ''): PayOrderResult {
  const data = isRecord(answer) ? answer.data : undefined
  const order = isRecord(data) ? data : {}
  const payment = typeof data === 'string' ? data : [order.paymentUrl, order.payUrl, order.url, order.bizContent].find(Boolean)
  const text = typeof payment === 'string' ? payment.trim() : ''
  const wxPayParams = normalizeWxPayParams(order) ?? normalizeWxPayParams(payment) ?? parseWxPayParamsText(text)
  const outTradeNo = firstText(order.outTradeNo, order.tradeNo, order.orderNo, order.orderCode, fallbackOutTradeNo)
  return {
    ...order,
    outTradeNo,
    orderCode: firstText(order.orderCode, outTradeNo),
    paymentUrl: wxPayParams ? '' : text,
    wxPayParams,
    payMode: wxPayParams ? 'wx-native' : isWebAddress(text) ? 'webview' : 'unknown',
  }
}

/** The text in which an answer carries its payment, or nothing. */
export function extractPaymentPayload(answer: unknown) {
  const data = isRecord(answer) ? answer.data : undefined
  const payload = isRecord(data) ? [data.paymentUrl, data.payUrl, data.url].find(Boolean) : data
  return typeof payload === 'string' ? payload.trim() : ''
}

/** A provider's parameters: a record, or the JSON text of one. */
export function parsePaymentPayload(value: unknown) {
  if (isRecord(value)) return value
  return typeof value === 'string' ? parseRecord(value) : undefined
}
