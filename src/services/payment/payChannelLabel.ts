/** How an order was paid, whatever kind of order it is. */
export interface PaidWay {
  payWay?: string
  channelCode?: string
  /** "2": from a service card. */
  orderMethod?: string
}

const codeOf = (value: unknown) => String(value ?? '').trim().toUpperCase()

/** The first one that fits counts. Some are also told by the order's `payWay`. */
const labels: [label: string, code: string, alsoPayWay?: true][] = [
  ['余额支付', 'BALANCE', true],
  ['积分支付', 'POINTS', true],
  ['积分支付', 'INTEGRAL', true],
  ['微信支付', 'WECHAT'],
  ['支付宝支付', 'ALIPAY'],
  ['线下结算', 'OFFLINE', true],
  ['在线支付', 'TL_PAY'],
]

export const isPaidByCard = ({ payWay, orderMethod }: PaidWay) => payWay === '9' || orderMethod === '2'

export function payChannelLabel(order: PaidWay | undefined, fallback = '在线支付') {
  if (!order) return fallback
  if (isPaidByCard(order)) return '卡券支付'
  const [channel, way] = [order.channelCode, order.payWay].map(codeOf)
  return labels.find(([, code, alsoPayWay]) => code === channel || (alsoPayWay && code === way))?.[0] ?? fallback
}

/** Settled with the provider outside the app, which therefore can't give anything back. */
export const isOfflineSettled = (order?: PaidWay) => [order?.channelCode, order?.payWay].map(codeOf).includes('OFFLINE')
