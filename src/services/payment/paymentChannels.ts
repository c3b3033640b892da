/** Lists the ways to pay, and opens the payment apps. */
import type { Component } from 'vue'
import WechatLogo from '~icons/ph/wechat-logo-fill'
import { payChannels } from '@/api/payWay'
import { needsBrowserText } from '@/platform/appLinks'
import { hasCloudPay } from '@/platform/cloudPay'
import { isInWeixin, isWeixinMiniProgram } from '@/platform/system'
import { canOpenWechat, wechat } from '@/platform/wechat'
import { launchAllinpayAlipay, launchAllinpayUnionPay, launchAllinpayWechatPay } from './allinpayPayment'

export type PayChannel = typeof payChannels[keyof typeof payChannels]

export interface ChannelFlags {
  online: boolean
  balance: boolean
  points: boolean
}

export interface PaymentScenePreset {
  title: string
  subtitle: string
  channels: ChannelFlags
  /**
   * Missing in the scenes made by `onlineOnly`, so a reader of a preset must cope with undefined.
   */
  defaultPayChannel?: PayChannel
  balanceFirst: boolean
  skipChannelSelect: boolean
}

/**
 * `more` is spread last and wins over the defaults: `washCar` starts on balance that way. The
 * spread is shallow, so a `channels` given in `more` must carry all its flags.
 */
const onlineOrBalance = (subtitle: string, more: Partial<PaymentScenePreset> = {}): PaymentScenePreset => ({
  title: '确认支付', subtitle, channels: { online: true, balance: true, points: false },
  defaultPayChannel: payChannels.online, balanceFirst: false, skipChannelSelect: false, ...more,
})
const onlineOnly = (subtitle: string): PaymentScenePreset => ({
  title: '确认支付', subtitle, channels: { online: true, balance: false, points: false },
  balanceFirst: false, skipChannelSelect: true,
})

/**
 * Left without a type annotation, so that `PaymentScene` gets the exact keys; a new entry here
 * extends that type too.
 */
export const PAYMENT_SCENES = {
  order: onlineOrBalance('请选择支付方式'),
  venue: onlineOrBalance('请选择本次预约的支付渠道'),
  pfp: onlineOrBalance('请选择物业缴费支付方式'),
  washCar: onlineOrBalance('请选择洗车支付方式', { defaultPayChannel: payChannels.balance, balanceFirst: true }),
  servicePoint: onlineOrBalance('请选择支付方式', { defaultPayChannel: payChannels.balance }),
  childcare: onlineOnly('托育报名支付'),
  recharge: onlineOnly('余额充值'),
  card: onlineOrBalance('请选择购卡支付方式'),
}

export type PaymentScene = keyof typeof PAYMENT_SCENES

export interface PaymentChannel {
  type: string
  name: string
  desc?: string
  color?: string
  shortText?: string
  channelCode: string
  /**
   * Tells online from balance only: WeChat, Alipay and UnionPay share one value, and `channelCode`
   * tells them apart.
   */
  payChannel: number
  available?: boolean
  disabledText?: string
  tag?: string
}

interface KnownChannel extends Required<Pick<PaymentChannel, 'name' | 'desc' | 'color' | 'channelCode' | 'payChannel'>> {
  sign: Component | string
  /**
   * Keeps `channelName` from giving a name for this code; `getPaymentChannel` still gives it by
   * type.
   */
  unnamed?: true
}
interface OnlineChannel extends KnownChannel {
  payChannel: typeof payChannels.online
  launch: (params: unknown) => Promise<void>
  isHere: () => boolean | Promise<boolean>
}

/**
 * `satisfies` checks each entry but keeps the literal keys, from which `OnlineMethod` is made.
 */
const onlineChannels = {
  wechat: {
    name: '微信支付', desc: '通联微信支付', sign: WechatLogo, color: '#16ba6b', channelCode: 'WECHAT', payChannel: payChannels.online,
    launch: launchAllinpayWechatPay, isHere: async () => (await wechat()).installed(),
  },
  alipay: {
    name: '支付宝支付', desc: '通联支付宝支付', sign: '支', color: '#1677ff', channelCode: 'ALIPAY', payChannel: payChannels.online,
    // The app needn't check whether Alipay is installed: if it isn't, the payment link opens its download page.
    launch: launchAllinpayAlipay, isHere: () => true,
  },
  unionpay: {
    name: '云闪付', desc: '通联云闪付支付', sign: '云', color: '#e5172b', channelCode: 'UNIONPAY', payChannel: payChannels.online, unnamed: true,
    launch: launchAllinpayUnionPay, isHere: () => hasCloudPay,
  },
} satisfies Record<string, OnlineChannel>
export type OnlineMethod = keyof typeof onlineChannels

/**
 * Balance has neither `launch` nor `isHere`, so code that needs those looks in `onlineChannels`
 * instead.
 */
export const PAYMENT_CHANNELS = {
  ...onlineChannels,
  balance: {
    name: '余额支付', desc: '使用账户余额完成支付', sign: '余', color: '#ff8705', channelCode: 'BALANCE', payChannel: payChannels.balance,
  } satisfies KnownChannel,
}

export const ALLINPAY_METHODS: OnlineMethod[] = ['wechat', 'alipay', 'unionpay']
export const RECHARGE_ALLINPAY_METHODS: OnlineMethod[] = ['wechat', 'alipay']

/** The type may be unknown, because it can come from outside pages, old orders or the server. */
const find = <Channel>(channels: Record<string, Channel>, type = ''): Channel | undefined =>
  Object.hasOwn(channels, type) ? channels[type] : undefined

/**
 * An unknown type still gives a usable channel: "foo" gets the name "foo", an empty code and the
 * online pay channel. `changes` go over the known values, even where they hold undefined, but
 * `type` comes last and can't be changed by them.
 */
export function getPaymentChannel(type: string, changes: Partial<PaymentChannel> = {}): PaymentChannel {
  const {
    name = type || '未知支付方式', desc, color, channelCode = '', payChannel = payChannels.online,
  } = find<KnownChannel>(PAYMENT_CHANNELS, type) ?? {}
  return { name, desc, color, channelCode, payChannel, ...changes, type }
}

/**
 * The caller's `shortText` wins, even when empty, then the known sign, then the name's first
 * character: an unknown type named "Foo" shows "F".
 */
export const badgeOf = ({ type, shortText, name }: Partial<PaymentChannel> & { name: string }) =>
  shortText ?? find<KnownChannel>(PAYMENT_CHANNELS, type)?.sign ?? name[0]

export const channelName = (code: string) =>
  Object.values<KnownChannel>(PAYMENT_CHANNELS).find(({ channelCode, unnamed }) => channelCode === code && !unnamed)?.name

/** WeChat's own browser blocks Alipay, the only payment app that browsers can open. */
export const needsBrowserToPay = isInWeixin && !isWeixinMiniProgram && !canOpenWechat

/**
 * `await` binds tighter than `??`, so the default applies to the awaited answer: a type without an
 * entry, such as balance, counts as payable.
 */
const isHere = async (type: string) => await find<OnlineChannel>(onlineChannels, type)?.isHere() ?? true
/**
 * Keeps the caller's own method objects, with their extra fields; the one marked as unavailable is
 * a copy, so the input stays unchanged. In the mini program no check runs, as only WeChat is left.
 */
export async function payableHere<Method extends Partial<PaymentChannel> & { type: string }>(methods: Method[]): Promise<Method[]> {
  if (isWeixinMiniProgram) return methods.filter(({ type }) => type === 'wechat')
  // The checks run together, and `Promise.all` keeps their order, so an index fits both lists.
  // Each failure is caught by itself: one rejected check would otherwise lose the whole list, and
  // now it just leaves its method in.
  const here = await Promise.all(methods.map(({ type }) => isHere(type).catch(() => true)))
  const payable = methods.filter((_, index) => here[index])
  // The user reads where they can pay with Alipay.
  const isBlocked = ({ type }: Method) => needsBrowserToPay && type === 'alipay'
  // Blocked methods move to the end: Alipay, WeChat becomes WeChat, Alipay, the latter with the
  // hint and not available.
  return [
    ...payable.filter(method => !isBlocked(method)),
    ...payable.filter(isBlocked).map(method => ({ ...method, desc: needsBrowserText, available: false })),
  ]
}

/**
 * A method without an entry goes to UnionPay.
 */
export const launchAllinpay = (method: string, params: unknown) =>
  (find<OnlineChannel>(onlineChannels, method)?.launch ?? launchAllinpayUnionPay)(params)

/**
 * `Number` lets a channel that comes as numeric text match as well.
 */
const isOnlinePayChannel = (payChannel: unknown) => Number(payChannel) === payChannels.online
/**
 * Whatever isn't recognised as online asks for the password: undefined becomes NaN, which equals
 * nothing.
 */
export const requiresPaymentPassword = (payChannel: unknown) => !isOnlinePayChannel(payChannel)
