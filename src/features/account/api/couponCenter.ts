import type { CouponValue } from '@/api/coupon'
import { path, requestData, requestList } from '@/api/request'

export interface CouponReceiveRule {
  /** "owner": only house owners can claim the coupon. "non_owner": everybody except house owners. */
  receiveAudience?: string
  /** The weekdays are numbers from 1 (Monday) to 7 (Sunday). */
  receiveWeekdays?: (string | number)[] | string
  receiveStartTime?: string
  receiveEndTime?: string
  /** If this is 0, the coupon can be claimed only between `dailyReceiveStartTime` and `dailyReceiveEndTime`. */
  dailyReceiveUnlimited?: number
  dailyReceiveStartTime?: string
  dailyReceiveEndTime?: string
  receiveLimitCount?: number
  receiveLimitPeriod?: string
}

export type CouponButtonState
  = 'disabled' | 'sold_out' | 'ended' | 'not_started' | 'owner_only' | 'non_owner_only' | 'limit_reached' | 'not_today'
    | 'not_in_daily_time' | 'claimable'

interface ClaimState {
  buttonState: CouponButtonState
  /** The text of the button, if the app doesn't know the `buttonState`. */
  mainTip: string
  /** The number of coupons that the user has claimed in the present period, for example today. */
  receivedCount: number
  receiveLimit: number
  unlimitedStock: boolean
  issuedNum: number
  /** The share of claimed coupons, from 0 to 1. */
  stockProgress: number
}

/** With this `expireType`, the coupon is valid for `expireDays` days after the claim, otherwise from `expireStart` to `expireEnd`. */
export const daysAfterClaim = '1'

export interface CouponTemplate extends CouponValue, Partial<ClaimState> {
  templateId: string
  expireType?: string
  expireDays?: number
  expireStart?: string
  expireEnd?: string
  receiveRule?: CouponReceiveRule
  stock?: number
  greyed?: boolean
  nextOpenTime?: string
}

export type CouponClaimResult = Partial<ClaimState> & { remainStock?: number }

export const getCouponCenterList = () => requestList<CouponTemplate>({ url: '/app/coupon/center/list' })

/** Claims a coupon. If the app sends the same `requestId` twice, the user still gets only one coupon. */
export const receiveCoupon = (templateId: string, requestId: string) =>
  requestData<CouponClaimResult>({ url: path`/app/coupon/receive/${templateId}`, method: 'post', data: { requestId } })
