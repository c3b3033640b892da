/*
 * Offers coupons for claiming, decides what each user may claim at this moment, and issues what
 * they claim. One function makes that decision for both the button in the list and the claim call,
 * so the two follow the same rules. A successful claim is logged, changes the numbers of the offer
 * and adds a coupon to the world's coupons. The offers and the log are shared by all users of a
 * world, so one user's claim lowers the stock for the others.
 */
import dayjs, { type Dayjs } from 'dayjs'
import type {
  CouponButtonState, CouponClaimResult, CouponReceiveRule, CouponTemplate,
} from '../../../src/features/account/api/couponCenter.ts'
import { couponsOf, type StoredCoupon } from '../../ground/coupons.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type User, type World } from '../../world.ts'
import { isBound } from '../houses/houseBindings.ts'

interface Offer {
  templateId: string
  /**
   * Copied both into the template that the app shows and into the issued coupon. The omitted
   * fields are known only at the moment of the claim.
   */
  coupon: Omit<StoredCoupon, 'id' | 'userId' | 'expireTime' | 'sourceType'>
  /** How long the coupon is valid: the number of days after the claim, or the last day as a text. */
  valid: number | string
  rule: CouponReceiveRule
  /** The number of coupons that are left. If the value is missing, there is no limit. */
  stock?: number
  /**
   * Together with `stock` it makes up the whole amount, from which the progress is calculated.
   */
  issuedNum: number
  disabled?: boolean
}

/**
 * The log serves two purposes: the time counts towards the limit of a period, and the request id
 * recognises a repeated call.
 */
interface Claim { requestId: string, userId: string, templateId: string, time: Dayjs }

const day = (days: number) => dayjs().add(days, 'day').format('YYYY-MM-DD')
/**
 * Covers whole days, from the first second of one to the last second of the other. Negative
 * numbers lie in the past, so season(-10, 35) has been open for ten days.
 */
const season = (from: number, to: number) => ({ receiveStartTime: `${day(from)} 00:00:00`, receiveEndTime: `${day(to)} 23:59:59` })
/**
 * 'claim_period' has no entry in `periods`, so every earlier claim counts, however old it is.
 */
const once = { receiveLimitCount: 1, receiveLimitPeriod: 'claim_period' }
/**
 * A minimum of 0 means that the coupon has no threshold, and this also changes its label.
 */
const amount = (couponName: string, faceValue: number, minAmount: number) =>
  ({ couponName, couponType: 'amount', couponTypeLabel: minAmount ? '满减券' : '立减券', faceValue, minAmount })
/**
 * The rate is in tenths of the price, as in the Chinese way of naming discounts: 8.5 is 八五折, and
 * the user pays 85%.
 */
const rate = (couponName: string, discountRate: number, minAmount: number) =>
  ({ couponName, couponType: 'discount', couponTypeLabel: '折扣券', discountRate, minAmount })
const home = { useScope: '1', useScopeLabel: '全部上门服务' }

/**
 * The samples lead to different button states: 7 opens in 12 days, 8 has no stock left, and 9 is
 * disabled. Their dates are fixed when the list is built and do not move on with the clock.
 */
export const offersOf = perWorld((): Offer[] => [
  { templateId: '1', coupon: { ...amount('冬日暖心券', 30, 150), ...home }, valid: 7, rule: { ...season(-10, 35), ...once }, issuedNum: 1286 },
  {
    templateId: '2', coupon: { ...rate('年末大扫除八五折', 8.5, 200), useScope: '1', useScopeLabel: '限家政保洁', groupIds: ['1'] }, valid: day(40),
    rule: { ...season(-5, 30), receiveLimitCount: 2, receiveLimitPeriod: 'month' }, stock: 37, issuedNum: 163,
  },
  {
    templateId: '3', coupon: { ...amount('业主专享满减券', 50, 300), ...home }, valid: 15,
    rule: { receiveAudience: 'owner', ...season(-20, 20), ...once }, stock: 88, issuedNum: 212,
  },
  {
    templateId: '4', coupon: { ...amount('周末洗车立减', 5, 0), useScope: '6', useScopeLabel: '自助洗车' }, valid: 3,
    rule: { receiveWeekdays: '6,7', ...season(-30, 60), receiveLimitCount: 1, receiveLimitPeriod: 'week' }, issuedNum: 942,
  },
  {
    templateId: '5', coupon: { ...rate('清晨健身场馆券', 7, 0), useScope: '4', useScopeLabel: '场馆预订' }, valid: 7, stock: 20, issuedNum: 30,
    rule: {
      receiveWeekdays: [1, 2, 3, 4, 5], ...season(-15, 15), receiveLimitCount: 1, receiveLimitPeriod: 'day',
      dailyReceiveUnlimited: 0, dailyReceiveStartTime: '06:00:00', dailyReceiveEndTime: '08:30:00',
    },
  },
  {
    templateId: '6', coupon: { ...amount('新租客安家礼', 20, 99), ...home }, valid: 30,
    rule: { receiveAudience: 'non_owner', ...season(-60, 60), ...once }, issuedNum: 75,
  },
  {
    templateId: '7', coupon: { ...amount('新春团圆餐券', 18, 88), useScope: '2', useScopeLabel: '订餐' }, valid: day(60),
    rule: { ...season(12, 40), ...once }, stock: 500, issuedNum: 0,
  },
  {
    templateId: '8', coupon: { ...amount('双旦抢鲜券', 100, 400), ...home }, valid: day(10), rule: { ...season(-8, 4), ...once }, stock: 0,
    issuedNum: 100,
  },
  { templateId: '9', coupon: { ...amount('内测体验券', 1, 0), ...home }, valid: 1, rule: {}, issuedNum: 3, disabled: true },
])
const claimsOf = perWorld((): Claim[] => [])

const periods: Record<string, dayjs.OpUnitType> = { day: 'day', week: 'week', month: 'month' }

function countClaims(world: World, { userId }: User, { templateId, rule }: Offer) {
  // Without a known period this is undefined, and the filter below then counts all claims of the
  // user. With 'month', a claim from the last day of the previous month no longer counts.
  const period = periods[rule.receiveLimitPeriod ?? '']
  return claimsOf(world)
    .filter(claim => claim.userId === userId && claim.templateId === templateId && (!period || claim.time.isSame(dayjs(), period))).length
}

/**
 * One bound house with identity '1' is enough, whatever the user's other houses are.
 */
const isOwner = (world: World, { userId }: User) =>
  world.houses.some(house => house.userId === userId && house.identity === '1' && isBound(house))

/**
 * Rules give the weekdays either as a text such as '6,7' or as a list of numbers. Both become
 * numbers, and a missing value becomes an empty list, which means every day.
 */
const weekdaysOf = ({ receiveWeekdays = [] }: CouponReceiveRule) =>
  (typeof receiveWeekdays === 'string' ? receiveWeekdays.split(',') : receiveWeekdays).map(Number)
/**
 * Day.js counts Sunday as 0, while the rules count it as 7.
 */
const isOpenOn = (rule: CouponReceiveRule, time: Dayjs) => !weekdaysOf(rule).length || weekdaysOf(rule).includes(time.day() || 7)

/**
 * The first reason that applies wins, so the order of the checks decides what the user reads.
 * Someone who takes the last coupon of an offer limited to one sees 'limit_reached', and everybody
 * else sees 'sold_out'.
 */
function findState(world: World, user: User, offer: Offer, now = dayjs()): CouponButtonState {
  const { rule, stock, disabled } = offer
  // Times of day are compared as texts. This works because all parts have two digits, and
  // '08:30:00' itself is still within the hours.
  const clock = now.format('HH:mm:ss')
  const { receiveAudience, dailyReceiveStartTime = '', dailyReceiveEndTime = '' } = rule
  if (disabled) return 'disabled'
  if (rule.receiveStartTime && now.isBefore(rule.receiveStartTime)) return 'not_started'
  if (rule.receiveEndTime && now.isAfter(rule.receiveEndTime)) return 'ended'
  if (receiveAudience === 'owner' && !isOwner(world, user)) return 'owner_only'
  if (receiveAudience === 'non_owner' && isOwner(world, user)) return 'non_owner_only'
  if (countClaims(world, user, offer) >= (rule.receiveLimitCount ?? Infinity)) return 'limit_reached'
  // Only an exact 0 means sold out, since a missing stock stands for no limit.
  if (stock === 0) return 'sold_out'
  if (!isOpenOn(rule, now)) return 'not_today'
  if (rule.dailyReceiveUnlimited === 0 && (clock < dailyReceiveStartTime || clock > dailyReceiveEndTime)) return 'not_in_daily_time'
  return 'claimable'
}

/**
 * Gives a time only for states that end by waiting. The other states get undefined.
 */
function nextOpening({ rule }: Offer, state: CouponButtonState) {
  if (state === 'not_started') return rule.receiveStartTime
  if (state !== 'not_today' && state !== 'not_in_daily_time') return undefined
  const start = rule.dailyReceiveStartTime ?? '00:00:00'
  // Eight days are needed, because an offer for a single weekday whose opening has passed today
  // opens again in exactly 7 days. For weekdays 1 to 5 from 06:00, a Friday at 09:00 leads to
  // Monday 06:00.
  const next = [0, 1, 2, 3, 4, 5, 6, 7].map(days => dayjs(`${day(days)} ${start}`))
    .find(time => time.isAfter(dayjs()) && isOpenOn(rule, time))
  return next?.format('YYYY-MM-DD HH:mm:ss')
}

/**
 * States that depend only on the time have no text here and get the general one in the claim call.
 */
const refusals: Partial<Record<CouponButtonState, string>> = {
  disabled: '该优惠券已停用', sold_out: '手慢了，优惠券已领完', ended: '领券活动已结束', limit_reached: '您已达到领取上限',
  owner_only: '该优惠券仅限业主领取', non_owner_only: '该优惠券仅限非业主领取',
}

export function couponCenter({ world, get, post }: Sandbox) {
  function toTemplate(user: User, offer: Offer): CouponTemplate {
    const { templateId, coupon, rule, valid, stock, issuedNum } = offer
    const buttonState = findState(world, user, offer)
    // The progress is the share already issued: 163 issued and 37 left give 0.815. Without a limit
    // it is 0, which also avoids a calculation with undefined.
    return {
      ...coupon, templateId, stock, issuedNum, buttonState, receiveRule: rule,
      ...(typeof valid === 'number'
        ? { expireType: '1', expireDays: valid }
        : { expireType: '2', expireStart: day(0), expireEnd: `${valid} 23:59:59` }),
      unlimitedStock: stock === undefined,
      stockProgress: stock === undefined ? 0 : issuedNum / (issuedNum + stock),
      receiveLimit: rule.receiveLimitCount, receivedCount: countClaims(world, user, offer),
      greyed: ['sold_out', 'ended'].includes(buttonState),
      nextOpenTime: nextOpening(offer, buttonState),
    }
  }

  // A number of days runs from the moment of the claim, while a fixed date lasts until the end of
  // that day. The id comes from the length of the list, so it stays unique only as long as no
  // coupon is removed.
  function issue({ userId }: User, { coupon, valid }: Offer) {
    const expireTime = typeof valid === 'number' ? dayjs().add(valid, 'day').format('YYYY-MM-DD HH:mm:ss') : `${valid} 23:59:59`
    const coupons = couponsOf(world)
    coupons.push({ ...coupon, id: String(501 + coupons.length), userId, sourceType: 'claim', expireTime })
  }

  get('/app/coupon/center/list', ({ user }) => offersOf(world).map(offer => toTemplate(user, offer)))
  post('/app/coupon/receive/:templateId', ({ user, params: { templateId }, body: { requestId } }): CouponClaimResult => {
    const offer = offersOf(world).find(offer => offer.templateId === templateId)
    // A claim without a request id is refused too, because a repeat of it could not be recognised.
    if (!offer || !requestId) throw new Refusal('优惠券不存在')
    const claims = claimsOf(world)
    // After a lost answer, the app sends the same id again. This must not give the user a second coupon.
    if (!claims.some(claim => claim.requestId === requestId && claim.userId === user.userId)) {
      // Checked before anything is written, so a refused claim leaves the log, the stock and the
      // coupons as they were.
      const state = findState(world, user, offer)
      if (state !== 'claimable') throw new Refusal(refusals[state] ?? '当前时间不可领取')
      claims.push({ requestId, userId: user.userId, templateId, time: dayjs() })
      offer.issuedNum++
      // Skips offers without a limit. A stock of 0 does not get this far, as the state would be
      // 'sold_out'.
      if (offer.stock) offer.stock--
      issue(user, offer)
    }
    // Calculated after the claim, so the button already shows the new state. A repeated request
    // comes straight here and gets the current numbers.
    const { stock: remainStock, ...template } = toTemplate(user, offer)
    const { buttonState, receivedCount, receiveLimit, unlimitedStock, issuedNum, stockProgress } = template
    return { remainStock, buttonState, receivedCount, receiveLimit, unlimitedStock, issuedNum, stockProgress }
  })
}
