import dayjs from '@/platform/dayjs'

const methods: Record<string, string> = {
  WECHAT: '微信支付', ALIPAY: '支付宝支付', TL_PAY: '通联支付', NX_PAY: '农信支付', BALANCE: '余额支付',
}

export const payMethodLabel = (payChannel: string) => methods[payChannel.toUpperCase()] ?? '在线支付'

/** Reads milliseconds as local time; a text only loses its "T" and its milliseconds. */
export const displayTime = (paidAt: string) => /^\d{13}$/.test(paidAt)
  ? dayjs(Number(paidAt)).format('YYYY-MM-DD HH:mm:ss')
  : paidAt.replace('T', ' ').replace(/\.\d{3}Z?$/, '')
