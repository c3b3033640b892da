/*
 * Turns the raw fields of coupons and their claiming rules into the short texts that the user
 * reads. Values from the server vary in form, so times pass through a cleaning step before they
 * are formatted, and weekdays become a list before they are named. The functions for validity and
 * conditions build one text per rule, leave it empty where the rule doesn't apply, and join the
 * rest with a dot. Labels come from the server's dictionary first and from the tables here second.
 */
import type { CouponValue } from '@/api/coupon'
import { dictUtil } from '@/api/dictUtil'
import { daysAfterClaim, type CouponReceiveRule, type CouponTemplate } from '@/features/account/api/couponCenter'
import { formatDateTime, withoutSeconds } from '@/utils/dateTime'
import { asList, ifGiven, splitList } from '@/utils/shapes'

/** These labels are for values of the dictionary "coupon_use_scope" while the dictionary is missing. */
const scopes: Record<string, string> = { 0: '全场通用', 1: 'Corvi', 2: '订餐', 3: '商城' }
const sources: Record<string, string> = { points: '积分兑换', manual: '手动发放', activity: '活动发放', claim: '优惠券领取' }

export const couponScopeLabel = (useScope: string) =>
  dictUtil.findLabel('coupon_use_scope', useScope) ?? scopes[useScope] ?? '全场通用'
/**
 * An unknown source is shown as its raw value. The last step uses `||`, because `??` would let an
 * empty text through instead of the dash.
 */
export const couponSourceLabel = (sourceType: string) =>
  dictUtil.findLabel('coupon_source_type', sourceType) ?? sources[sourceType] ?? (sourceType || '-')

/**
 * A minimum that is missing, zero or not a number fails the comparison and reads as no threshold;
 * '100' gives 满100可用. A type other than the two known ones leaves the value empty.
 */
export const toTicket = ({ couponName, couponType, faceValue, discountRate, minAmount }: CouponValue) => ({
  name: couponName,
  value: couponType === 'amount' ? ifGiven`¥${faceValue}` : couponType === 'discount' ? ifGiven`${discountRate}折` : '',
  terms: Number(minAmount) > 0 ? `满${minAmount}可用` : '无门槛',
})

type Time = string | number | null

/**
 * Ten digits are a time in seconds, thirteen one in milliseconds. A date such as 2026-01-31 can't
 * match because of its dashes.
 */
const isTimestamp = (text: string) => /^\d{10,13}$/.test(text)

/** The server's times are local, even if they end in "Z". */
export function formatCouponTime(time: Time | undefined, format: string) {
  const text = String(time ?? '').trim()
  // '2026-01-31T08:05:00.000Z' becomes '2026-01-31 08:05:00'. With the "Z" left in, the time could
  // be read as UTC and shifted by the time zone.
  return text && formatDateTime(isTimestamp(text) ? text : text.replace('T', ' ').replace(/(\.\d+)?Z?$/, ''), format)
}

/** A date without a time means 23:59 on that day. */
export function formatCouponExpiry(time?: Time) {
  const text = String(time ?? '').trim()
  if (isTimestamp(text)) return formatDateTime(text, 'YYYY-MM-DD HH:mm')
  const minute = withoutSeconds(text)
  // Only a bare date gets 23:59 added. Other text, such as 长期有效, fails the pattern and is shown as
  // it is.
  return /^\d{4}-\d{2}-\d{2}$/.test(minute) ? `${minute} 23:59` : minute
}

/**
 * Monday stands at index 0, while the server counts it as 1, hence the `- 1` at the lookup.
 */
const weekdays = ['周一', '周二', '周三', '周四', '周五', '周六', '周日']

/** An empty list means every day. */
export const listWeekdays = (days: CouponReceiveRule['receiveWeekdays']) =>
  typeof days === 'string' ? splitList(days) : asList<string | number>(days)

export function weekdayText(days: CouponReceiveRule['receiveWeekdays']) {
  const list = listWeekdays(days)
  // Both no days and all seven days mean that there is no limit, so there is nothing to tell the
  // user.
  if (!list.length || list.length === 7) return ''
  // `sort` changes its array in place, and this list may be the coupon's own, so a copy is sorted.
  const sorted = [...list].sort((a, b) => Number(a) - Number(b))
  const names = sorted.map(day => weekdays[Number(day) - 1] ?? day)
  // A run needs at least three days, each one more than the day before: 1,2,3 gives 每周一至周三, but
  // 6,7 gives 每周六、周日 and 1,3,5 lists all three names.
  const isRun = sorted.length > 2 && sorted.every((day, index) => !index || Number(day) === Number(sorted[index - 1]) + 1)
  return `每${isRun ? `${names[0]}至${names.at(-1)}` : names.join('、')}`
}

const formatDay = (time?: string) => formatCouponTime(time, 'MM.DD')
const formatClock = (time: string) => /^\d{1,2}:\d{2}/.exec(time)?.[0] ?? time
const periodNames: Record<string, string> = { claim_period: '活动内', day: '每日', week: '每周', month: '每月' }
const joinParts = (parts: string[]) => parts.filter(Boolean).join(' · ')

/**
 * A number of days after claiming takes precedence over fixed dates. Fixed dates need both ends,
 * although only the last day is shown.
 */
export function validityText({ expireType, expireDays, expireStart, expireEnd, receiveRule }: CouponTemplate) {
  const { receiveStartTime, receiveEndTime } = receiveRule ?? {}
  return joinParts([
    expireType === daysAfterClaim ? ifGiven`领取后 ${expireDays} 天内有效` : expireStart && expireEnd ? `有效至 ${formatDay(expireEnd)}` : '',
    receiveStartTime && receiveEndTime ? `领券期 ${formatDay(receiveStartTime)}~${formatDay(receiveEndTime)}` : '',
  ])
}

/**
 * A missing field counts as 1, which means no daily hours; 0 means that the hours apply.
 */
export const hasClaimHours = (rule?: CouponReceiveRule) => Number(rule?.dailyReceiveUnlimited ?? 1) === 0

/**
 * A count of 2 per 'day' gives 每人每日限领2张. An unknown period drops out and leaves 每人限领2张.
 */
export function conditionText(rule: CouponReceiveRule = {}) {
  const { dailyReceiveStartTime: start, dailyReceiveEndTime: end, receiveLimitCount: count, receiveLimitPeriod = '' } = rule
  return joinParts([
    weekdayText(rule.receiveWeekdays),
    hasClaimHours(rule) && start && end ? `时段 ${formatClock(start)}-${formatClock(end)}` : '',
    Number(count) > 0 ? `每人${periodNames[receiveLimitPeriod] ?? ''}限领${count}张` : '',
  ])
}

export const nextOpeningText = (time?: string) => formatCouponTime(time, 'MM.DD HH:mm')
