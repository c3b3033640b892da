/** Names the way in which an order was paid. */
import { orderMethods } from '@/api/serviceOrder'
import { channelName } from './paymentChannels'

export interface PaidWay {
  payWay?: string
  channelCode?: string
  orderMethod?: string
}
/** What the server writes if the user has paid with a prepaid card. It may write only one of them. */
const prepaidCard = { payWay: '9', orderMethod: orderMethods.prepaidCard }

const codeOf = (value: unknown) => String(value ?? '').trim().toUpperCase()

export const isPaidByCard = ({ payWay, orderMethod }: PaidWay) => payWay === prepaidCard.payWay || orderMethod === prepaidCard.orderMethod

export function payChannelLabel(order: PaidWay | undefined, fallback = '在线支付') {
  if (!order) return fallback
  if (isPaidByCard(order)) return '卡券支付'
  const [channel, way] = [order.channelCode, order.payWay].map(codeOf)
  const isPaidBy = (...codes: string[]) => codes.includes(channel) || codes.includes(way)
  if (isPaidBy('BALANCE')) return '余额支付'
  if (isPaidBy('POINTS', 'INTEGRAL')) return '积分支付'
  const name = channelName(channel) ?? (isPaidBy('OFFLINE') ? '线下结算' : undefined)
  return name ?? (['UNIONPAY', 'TL_PAY'].includes(channel) ? '在线支付' : fallback)
}

/** Returns nothing if the order doesn't name a way that has a name in the app. */
export const payChannelOf = ({ payWay, channelCode }: PaidWay) => [payWay, channelCode].map(codeOf).find(channelName)

/** The app can't refund an order that was paid outside the app. */
export const isOfflineSettled = (order?: PaidWay) => [order?.channelCode, order?.payWay].map(codeOf).includes('OFFLINE')
