import dayjs from '@/platform/dayjs'
import { channelName } from '@/services/payment/paymentChannels'

/** Named by the service alone. */
const otherWays = new Map([['TL_PAY', '通联支付'], ['NX_PAY', '农信支付']])

export function payMethodLabel(payChannel: string) {
  const code = payChannel.toUpperCase()
  return channelName(code) ?? otherWays.get(code) ?? '在线支付'
}

/** Reads milliseconds as local time; a text only loses its "T" and its milliseconds. */
export const displayTime = (paidAt: string) => /^\d{13}$/.test(paidAt)
  ? dayjs(Number(paidAt)).format('YYYY-MM-DD HH:mm:ss')
  : paidAt.replace('T', ' ').replace(/\.\d{3}Z?$/, '')
