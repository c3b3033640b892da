/*
 * Turns an amount, the enabled channels and the balance into the rows of a list of payment
 * methods. It builds a row for each channel, then keeps those whose flag is set, in the order
 * wanted.
 */
import { payChannels } from '@/api/payWay'
import { channelName, type ChannelFlags } from '@/services/payment/paymentChannels'

export interface ChannelRow {
  payChannel: 1 | 2 | 3
  channelCode: string
  name: string
  desc: string
  shortText: string
  color: string
  tag?: string
  available: boolean
  loading?: boolean
  disabledText?: string
}

interface Offer {
  amount: number
  channels: ChannelFlags
  /** The balance is undefined while it loads. */
  balance?: number | string
  balanceFirst?: boolean
  onlineChannelCode?: string
}

/**
 * An empty code also becomes the default, because `||` replaces it.
 */
export const onlineChannel = (code?: string) => ({ payChannel: payChannels.online, channelCode: code || 'WECHAT', name: '线上支付' })
export const balanceChannel = { payChannel: payChannels.balance, channelCode: 'BALANCE', name: '余额支付' }

/**
 * An undefined balance gives a loading row that is marked as unavailable. A balance equal to the
 * amount is enough: "20" for an amount of 20 gives an available row with ¥20.00.
 */
function balanceRow(balance: Offer['balance'], amount: number): ChannelRow {
  const row = { ...balanceChannel, shortText: '余', color: '#ff8705' }
  if (balance === undefined) return { ...row, desc: '当前余额加载中...', available: false, loading: true, disabledText: '加载中' }
  const available = Number(balance) >= amount
  // A text that isn't a number is shown unchanged, because `toFixed` would turn it into "NaN".
  const text = Number.isNaN(Number(balance)) ? balance : Number(balance).toFixed(2)
  return available
    ? { ...row, desc: `当前余额 ¥${text}`, available, tag: '可使用' }
    : { ...row, desc: `当前余额 ¥${text}，余额不足`, available, disabledText: '余额不足' }
}

export function channelRows({ amount, channels, balance, balanceFirst, onlineChannelCode }: Offer) {
  const online = onlineChannel(onlineChannelCode)
  const rows: Record<keyof ChannelFlags, ChannelRow> = {
    online: {
      ...online, desc: `支持${channelName(online.channelCode) ?? '在线收银台支付'}`,
      shortText: '线', color: '#1677ff', tag: '当前可用', available: true,
    },
    balance: balanceRow(balance, amount),
    points: {
      payChannel: payChannels.points, channelCode: 'INTEGRAL', name: '积分支付', desc: '使用积分抵扣支付',
      shortText: '积', color: '#ffa800', available: true,
    },
  }
  // `balanceFirst` only swaps the first two; points stay last.
  const order = balanceFirst ? ['balance', 'online', 'points'] as const : ['online', 'balance', 'points'] as const
  return order.filter(name => channels[name]).map(name => rows[name])
}
