import type { CouponReceiveRule, CouponTemplate } from '@/features/account/api/couponCenter'
import { approvalStates } from '@/api/states'
import dayjs from '@/platform/dayjs'
import { isOwner } from '@/services/session/houses'
import { store } from '@/store'
import { formatCouponTime, hasClaimHours, listWeekdays } from './couponTexts'

const closedStates: (string | undefined)[] = ['not_started', 'not_today', 'not_in_daily_time']

/** In ms. The coupons' server may answer with the old state for a moment, because its clock is behind. */
const clockDifference = 5000

const isHouseOwner = () =>
  [store.currentHouse, ...store.houseList].some(house => house.approvalStatus === approvalStates.approved && isOwner(house))

function mayClaim(rule: CouponReceiveRule, now: number) {
  const weekdays = listWeekdays(rule.receiveWeekdays).map(Number)
  const clock = dayjs(now).format('HH:mm:ss')
  const { receiveAudience, dailyReceiveStartTime: start = '', dailyReceiveEndTime: end = '24' } = rule
  return (!weekdays.length || weekdays.includes(dayjs(now).day() || 7))
    && !(hasClaimHours(rule) && (clock < start || clock > end))
    && (receiveAudience === 'owner' ? isHouseOwner() : receiveAudience !== 'non_owner' || !isHouseOwner())
}

/** Returns true if claiming has begun since the server sent this coupon. `loadedAt` and `now` are in ms. */
export function hasOpened({ buttonState, nextOpenTime, receiveRule = {} }: CouponTemplate, loadedAt: number, now: number) {
  const opensAt = dayjs(formatCouponTime(nextOpenTime, 'YYYY-MM-DD HH:mm:ss') || null).valueOf()
  return closedStates.includes(buttonState) && opensAt <= now && opensAt >= loadedAt - clockDifference && mayClaim(receiveRule, now)
}
