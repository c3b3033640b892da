/** The words of paying: what each kind of payment allows, and the methods that a cashier offers. */

/** 1 online through a provider, 2 the wallet's balance, 3 points. */
export type PayChannel = 1 | 2 | 3

export interface ChannelFlags {
  online: boolean
  balance: boolean
  points: boolean
}

export interface PaymentScenePreset {
  title: string
  subtitle: string
  channels: ChannelFlags
  /** The channel chosen at first. */
  defaultPayChannel?: PayChannel
  /** Lists the balance before the online channel. */
  balanceFirst: boolean
  /** There is nothing to choose: the popup only asks for a confirmation. */
  skipChannelSelect: boolean
}

const anyChannel = (subtitle: string, more: Partial<PaymentScenePreset> = {}): PaymentScenePreset => ({
  title: '确认支付', subtitle, channels: { online: true, balance: true, points: false },
  defaultPayChannel: 1, balanceFirst: false, skipChannelSelect: false, ...more,
})
const onlineOnly = (subtitle: string): PaymentScenePreset => ({
  title: '确认支付', subtitle, channels: { online: true, balance: false, points: false },
  balanceFirst: false, skipChannelSelect: true,
})

export const PAYMENT_SCENES = {
  order: anyChannel('请选择支付方式'),
  venue: anyChannel('请选择本次预约的支付渠道'),
  pfp: anyChannel('请选择物业缴费支付方式'),
  washCar: anyChannel('请选择洗车支付方式', { defaultPayChannel: 2, balanceFirst: true }),
  servicePoint: anyChannel('请选择支付方式', { defaultPayChannel: 2 }),
  childcare: onlineOnly('托育报名支付'),
  recharge: onlineOnly('余额充值'),
  card: anyChannel('请选择购卡支付方式'),
}

export type PaymentScene = keyof typeof PAYMENT_SCENES

/** One method of a cashier. */
export interface PaymentChannel {
  type: string
  name: string
  desc?: string
  /** The colour of its badge. */
  color?: string
  /** What the badge says when there is no picture for the type. */
  shortText?: string
  channelCode: string
  payChannel: number
  online?: boolean
  available?: boolean
  disabledText?: string
  /** Shown beside the name. */
  tag?: string
}

const online = { payChannel: 1, online: true }

export const PAYMENT_CHANNELS: Record<string, PaymentChannel> = {
  wechat: { type: 'wechat', name: '微信支付', desc: '通联微信支付', color: '#16ba6b', channelCode: 'WECHAT', ...online },
  alipay: { type: 'alipay', name: '支付宝支付', desc: '通联支付宝支付', color: '#1677ff', shortText: '支', channelCode: 'ALIPAY', ...online },
  unionpay: { type: 'unionpay', name: '云闪付', desc: '通联云闪付支付', color: '#e5172b', shortText: '云', channelCode: 'UNIONPAY', ...online },
  balance: {
    type: 'balance', name: '余额支付', desc: '使用账户余额完成支付', color: '#ff8705', shortText: '余',
    channelCode: 'BALANCE', payChannel: 2, online: false,
  },
}

export const ALLINPAY_METHODS = ['wechat', 'alipay', 'unionpay']
export const RECHARGE_ALLINPAY_METHODS = ['wechat', 'alipay']

export function getPaymentChannel(type: string, own: Partial<PaymentChannel> = {}): PaymentChannel {
  const known = Object.hasOwn(PAYMENT_CHANNELS, type) && PAYMENT_CHANNELS[type]
  return { ...(known || { name: type || '未知支付方式', channelCode: '', payChannel: 1 }), ...own, type }
}

const isOnlinePayChannel = (payChannel: unknown) => Number(payChannel) === 1
export const requiresPaymentPassword = (payChannel: unknown) => !isOnlinePayChannel(payChannel)
