import type { CouponValue } from '@/api/coupon'
import { path, requestData, requestList } from '@/api/request'

/** On which terms a coupon can be claimed. */
export interface CouponReceiveRule {
  /** "owner" or "non_owner"; anything else is everybody. */
  receiveAudience?: string
  /** 1 Monday to 7 Sunday, as a list or joined by commas. */
  receiveWeekdays?: (string | number)[] | string
  receiveStartTime?: string
  receiveEndTime?: string
  /** 0: only within the daily window. */
  dailyReceiveUnlimited?: number
  dailyReceiveStartTime?: string
  dailyReceiveEndTime?: string
  receiveLimitCount?: number
  receiveLimitPeriod?: string
}

/** The service's verdict for this user now. */
export type CouponButtonState
  = 'disabled' | 'sold_out' | 'ended' | 'not_started' | 'owner_only' | 'non_owner_only' | 'limit_reached' | 'not_today'
    | 'not_in_daily_time' | 'claimable'

/** What changes with a claim. */
interface ClaimState {
  buttonState: CouponButtonState
  /** The button's text for a state that the app doesn't know. */
  mainTip: string
  /** Claimed by the user in this period, and how many they may. */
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
  /** "1": valid for some days from the claim on; else within the fixed window. */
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

/** The same request id claims the same coupon, however often it is sent. */
export const receiveCoupon = (templateId: string, requestId: string) =>
  requestData<CouponClaimResult>({ url: path`/app/coupon/receive/${templateId}`, method: 'post', data: { requestId } })
