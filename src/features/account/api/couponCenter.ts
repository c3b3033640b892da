import type { CouponValue } from '@/api/coupon'
import { path, requestData, requestList } from '@/api/request'

/** Who may claim a coupon, when, and how many. */
export interface CouponReceiveRule {
  /** "owner" or "non_owner"; anything else is everybody. */
  receiveAudience?: string
  /** From 1 for Monday to 7 for Sunday, as a list or joined by commas. */
  receiveWeekdays?: (string | number)[] | string
  receiveStartTime?: string
  receiveEndTime?: string
  /** With 0, the coupon can be claimed only between the two daily times. */
  dailyReceiveUnlimited?: number
  dailyReceiveStartTime?: string
  dailyReceiveEndTime?: string
  receiveLimitCount?: number
  receiveLimitPeriod?: string
}

/** Whether this user can claim the coupon now, or why not. */
export type CouponButtonState
  = 'disabled' | 'sold_out' | 'ended' | 'not_started' | 'owner_only' | 'non_owner_only' | 'limit_reached' | 'not_today'
    | 'not_in_daily_time' | 'claimable'

/** These fields change when the user claims a coupon. */
interface ClaimState {
  buttonState: CouponButtonState
  /** The text of the button, if the app doesn't know the `buttonState`. */
  mainTip: string
  /** The number that the user has claimed in this period. They may claim `receiveLimit`. */
  receivedCount: number
  receiveLimit: number
  unlimitedStock: boolean
  issuedNum: number
  /** From 0 to 1. */
  stockProgress: number
}

/** A coupon that can be claimed. */
export interface CouponTemplate extends CouponValue, Partial<ClaimState> {
  templateId: string
  /** With "1", the coupon is valid for `expireDays` from the claim on. Otherwise the two dates apply. */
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

/** Sending the same request id again never claims a second coupon. */
export const receiveCoupon = (templateId: string, requestId: string) =>
  requestData<CouponClaimResult>({ url: path`/app/coupon/receive/${templateId}`, method: 'post', data: { requestId } })
