/*
 * Makes the payment channel and the time of payment readable; unknown channels still get a general
 * label.
 */
import dayjs from '@/platform/dayjs'
import { channelName } from '@/services/payment/paymentChannels'

const otherChannels = new Map([['TL_PAY', '通联支付'], ['NX_PAY', '农信支付']])

/**
 * Upper case first, so that 'alipay' and 'ALIPAY' get the same label.
 */
export function payMethodLabel(payChannel: string) {
  const code = payChannel.toUpperCase()
  return channelName(code) ?? otherChannels.get(code) ?? '在线支付'
}

/** `paidAt` is in milliseconds, or a text such as "2026-01-31T08:00:00.000Z". */
export const formatPaidAt = (paidAt: string) => /^\d{13}$/.test(paidAt)
  ? dayjs(Number(paidAt)).format('YYYY-MM-DD HH:mm:ss')
  : paidAt.replace('T', ' ').replace(/\.\d{3}Z?$/, '')
