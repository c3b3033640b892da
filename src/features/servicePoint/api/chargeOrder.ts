import type { AvailableCoupon } from '@/api/coupon'
import { path, request, requestData, requestList, requestPage, type PageRequest, type QuietOption } from '@/api/request'

export interface ChargeServicePoint {
  name?: string
  areaName?: string
  /** Only coupons with this scope can be used at the service point. */
  couponUseScope?: string
}

/** The amounts are in yuan, as numbers or texts. */
export interface ChargeOrder {
  id: string
  /** The order's payment has the same number. */
  orderCode: string
  servicePointName?: string
  areaName?: string
  /** Only the lists for staff have the payer's phone number. */
  phonenumber?: string
  /** The amount that the payer typed, before the coupon. */
  orderMoney?: number | string
  couponMoney?: number | string
  couponReason?: string
  realMoney?: number | string
  refundMoney?: number | string
  /** The amount that can still be refunded. */
  finallyRealMoney?: number | string
  /** One of `payStates`. Cancelled orders are `failed`, too. */
  payStatus?: string
  /** "YYYY-MM-DD HH:mm:ss" or "YYYY-MM-DDTHH:mm:ss". */
  createTime?: string
  payTime?: string
  remark?: string
  payWay?: string
  orderMethod?: string
  channelCode?: string
}

/** An empty `payStatus` means all orders. */
export const listMyChargeOrders = (params: PageRequest & { payStatus: string }, options?: QuietOption) =>
  requestPage<ChargeOrder>({ url: '/app/biz/charge/order/myPage', params, ...options })

export const getChargeServicePoint = (id: string) =>
  requestData<ChargeServicePoint>({ url: path`/app/biz/charge/servicePoint/${id}` })

/** `orderAmount` is the amount before the coupon. */
export const listChargeOrderCoupons = (params: { servicePointId: string, couponUseScope: string, orderAmount: number }) =>
  requestList<AvailableCoupon>({ url: '/app/biz/charge/order/availableCoupons', params })

/** A missing coupon, scope or remark is an empty text. */
export interface Charge {
  servicePointId: string
  /** The server subtracts the coupon from this amount. */
  orderMoney: number
  userCouponId: string
  couponUseScope: string
  remark: string
}

export interface ChargePayWay {
  /** One of `payChannels`. */
  payChannel: number
  payChannelCode?: string
  /** Only the mini-program in WeChat sends this login code. */
  code?: string
}

interface ChargePayResult {
  /** "BALANCE": paid from the balance. "ZERO": nothing to pay. Any other value means that the order isn't paid yet. */
  payRoute?: string
  orderCode?: string
  outTradeNo?: string
  orderNo?: string
}

export const payChargeOrder = (charge: Charge & ChargePayWay) =>
  request<ChargePayResult | null>({ url: '/app/biz/charge/order/pay', params: charge })

export const getChargeOrder = (orderCode: string, options?: QuietOption) =>
  requestData<ChargeOrder>({ url: path`/app/biz/charge/order/${orderCode}`, ...options })

export const cancelPendingChargeOrder = (orderCode: string) =>
  request({ url: '/app/biz/charge/order/cancelPending', params: { orderCode }, quiet: true })

export interface ChargeOrderQuery {
  phonenumber?: string
  orderCode?: string
  payStatus?: string
  servicePointName?: string
  /** The format is "YYYY-MM-DD HH:mm:ss". */
  'params[beginTime]'?: string
  'params[endTime]'?: string
}

export const listStaffChargeOrders = (params: PageRequest & ChargeOrderQuery) =>
  requestPage<ChargeOrder>({ url: '/app/biz/chargeOrder/list', params })

/** The names of the fields depend on the version of the server. */
export const getChargeOrderSummary = (params: ChargeOrderQuery) =>
  requestData<Record<string, unknown>>({ url: '/app/biz/chargeOrder/summary', params, quiet: true })

export interface ChargeRefundRequest {
  orderCode: string
  refundAmount: number
  refundReason: string
}

export const refundChargeOrder = (refund: ChargeRefundRequest) =>
  request({ url: '/app/biz/chargeOrder/refund', method: 'post', data: refund })

export const refundStates = { notSubmitted: '0', refunding: '1', refunded: '2', failed: '3' }

/** Several fields have the same meaning, such as `refundNo` and `refundCode`. */
export interface ChargeOrderRefund {
  refundNo?: string
  refundCode?: string
  id?: string
  /** One of `refundStates`. */
  refundStatus?: string
  refundStatusName?: string
  statusName?: string
  refundAmount?: number | string
  refundMoney?: number | string
  amt?: number | string
  refundReason?: string
  reason?: string
  createTime?: string
  applyTime?: string
  time?: string
  processTime?: string
  finishTime?: string
  failMsg?: string
  failReason?: string
}

export const listChargeOrderRefunds = async (orderId: string, options?: QuietOption) => (await requestPage<ChargeOrderRefund>({
  url: '/app/biz/chargeOrder/refundList', params: { orderId, pageNum: 1, pageSize: 50 }, ...options,
})).rows
