import dayjs from '@/platform/dayjs'
import { channelName } from '@/services/payment/paymentChannels'

/** Ways to pay that only the service names. */
const otherChannels = new Map([['TL_PAY', '通联支付'], ['NX_PAY', '农信支付']])

export function payMethodLabel(payChannel: string) {
  const code = payChannel.toUpperCase()
  return channelName(code) ?? otherChannels.get(code) ?? '在线支付'
}

/** Writes milliseconds as a local time. A text only loses its "T" and its milliseconds. */
export const formatPaidAt = (paidAt: string) => /^\d{13}$/.test(paidAt)
  ? dayjs(Number(paidAt)).format('YYYY-MM-DD HH:mm:ss')
  : paidAt.replace('T', ' ').replace(/\.\d{3}Z?$/, '')
