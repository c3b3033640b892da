import { path, requestData, requestList, requestPage, type PageRequest } from './request'

/** What a coupon is worth, and where. */
export interface CouponValue {
  couponName: string
  /** "amount": a sum off; "discount": a rate. */
  couponType: string
  faceValue?: number
  /** Tenths of the price: 8.5 means that 85 % are paid. */
  discountRate?: number
  /** From this amount on; 0 is no threshold. */
  minAmount?: number
  /** A value of the dictionary `coupon_use_scope`. */
  useScope: string
}

/** A coupon that the user holds. */
export interface UserCoupon extends CouponValue {
  id: string
  /** "0" unused, "1" used, "2" expired. */
  couponStatus: string
  /** A value of the dictionary `coupon_source_type`. */
  sourceType: string
  /** A date, with or without its time, or a timestamp. */
  expireTime?: string | number
}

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

/** Without a status, coupons of every kind. */
export const getMyCouponList = (params: PageRequest & { couponStatus?: string, useScope?: string }) =>
  requestPage<UserCoupon>({ url: '/app/coupon/my/list', params })

/** How many coupons the user can use now. */
export const getMyCouponAvailableCount = () => requestData<number>({ url: '/app/coupon/my/availableCount' })

export const getCouponCenterList = () => requestList<CouponTemplate>({ url: '/app/coupon/center/list' })

/** The same request id claims the same coupon, however often it is sent. */
export const receiveCoupon = (templateId: string, requestId: string) =>
  requestData<CouponClaimResult>({ url: path`/app/coupon/receive/${templateId}`, method: 'post', data: { requestId } })

/** A coupon of the user's, judged for one order. Amounts are yuan. */
export interface AvailableCoupon {
  id: string
  couponName?: string
  /** False: not for this order. */
  usable?: boolean
  unusableReason?: string
  couponStatusLabel?: string
  /** From this amount on. */
  minAmount?: number
  useScopeLabel?: string
  couponTypeLabel?: string
  faceValue?: number
  /** 0.9 or 9: ten per cent off. */
  discountRate?: number
  /** What the service takes off this order. */
  discountAmount?: number
  expireTime?: string | number
}
