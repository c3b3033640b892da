import type { AvailableCoupon } from '@/api/coupon'
import { path, request, requestData, requestList, requestPage, type PageRequest, type QuietOption } from '@/api/request'

/** A place in the community where residents pay on the spot, such as a counter. */
export interface ChargeServicePoint {
  name?: string
  areaName?: string
  /** Only coupons with this scope can be used here. */
  couponUseScope?: string
}

/** A payment to a service point of the community. Amounts are yuan, as numbers or texts. */
export interface ChargeOrder {
  id: string
  /** The number of the order. Its payment has the same number. */
  orderCode: string
  servicePointName?: string
  areaName?: string
  /** The payer's phone number. Only the lists for staff have it. */
  phonenumber?: string
  /** The amount that the payer typed, before the coupon. */
  orderMoney?: number | string
  couponMoney?: number | string
  couponReason?: string
  /** The amount that was paid. */
  realMoney?: number | string
  /** The amount that has been refunded so far. */
  refundMoney?: number | string
  /** The amount that can still be refunded. */
  finallyRealMoney?: number | string
  /** "1" unpaid, "2" failed or cancelled, "3" paid, "4" refunded, "5" being refunded, "6" refund failed. */
  payStatus?: string
  /** "YYYY-MM-DD HH:mm:ss" or "YYYY-MM-DDTHH:mm:ss". */
  createTime?: string
  payTime?: string
  remark?: string
  payWay?: string
  orderMethod?: string
  channelCode?: string
}

/** Lists the user's own orders. An empty `payStatus` means all of them. */
export const listMyChargeOrders = (params: PageRequest & { payStatus: string }, options?: QuietOption) =>
  requestPage<ChargeOrder>({ url: '/app/biz/charge/order/myPage', params, ...options })

export const getChargeServicePoint = (id: string) =>
  requestData<ChargeServicePoint>({ url: path`/app/biz/charge/servicePoint/${id}` })

/** Lists the coupons for a payment. `orderAmount` is the amount before the coupon. */
export const listChargeOrderCoupons = (params: { servicePointId: string, couponUseScope: string, orderAmount: number }) =>
  requestList<AvailableCoupon>({ url: '/app/biz/charge/order/availableCoupons', params })

/** A payment at a service point. A missing coupon, scope or remark is an empty text. */
export interface Charge {
  servicePointId: string
  /** The amount that the user has typed. The server subtracts the coupon. */
  orderMoney: number
  userCouponId: string
  couponUseScope: string
  remark: string
}

export interface ChargePayWay {
  /** 1 means online payment, 2 means payment from the user's balance. */
  payChannel: number
  payChannelCode?: string
  /** The login code from WeChat. Only the mini-program in WeChat sends it. */
  code?: string
}

interface ChargePayResult {
  /** "BALANCE": paid from the balance. "ZERO": nothing to pay. Any other value means that the order isn't paid yet. */
  payRoute?: string
  orderCode?: string
  outTradeNo?: string
  orderNo?: string
}

/** Creates the order, and pays it or starts its payment. The payment popup shows the errors. */
export const payChargeOrder = (charge: Charge & ChargePayWay) =>
  request<ChargePayResult | null>({ url: '/app/biz/charge/order/pay', params: charge, showErrorToast: false })

export const getChargeOrder = (orderCode: string, options?: QuietOption) =>
  requestData<ChargeOrder>({ url: path`/app/biz/charge/order/${orderCode}`, ...options })

export const cancelPendingChargeOrder = (orderCode: string) =>
  request({ url: '/app/biz/charge/order/cancelPending', params: { orderCode }, quiet: true })

/** The filter for the staff's list of orders, and for its totals. */
export interface ChargeOrderQuery {
  phonenumber?: string
  orderCode?: string
  payStatus?: string
  servicePointName?: string
  /** Only orders created between these two times are listed: "YYYY-MM-DD HH:mm:ss". */
  'params[beginTime]'?: string
  'params[endTime]'?: string
}

/** Lists the orders of the service points that the user works for. */
export const listStaffChargeOrders = (params: PageRequest & ChargeOrderQuery) =>
  requestPage<ChargeOrder>({ url: '/app/biz/chargeOrder/list', params })

/** Loads the totals of all orders that match the filter. The names of the fields depend on the version of the server. */
export const getChargeOrderSummary = (params: ChargeOrderQuery) =>
  requestData<Record<string, unknown>>({ url: '/app/biz/chargeOrder/summary', params, quiet: true })

export interface ChargeRefundRequest {
  orderCode: string
  refundAmount: number
  refundReason: string
}

export const refundChargeOrder = (refund: ChargeRefundRequest) =>
  request({ url: '/app/biz/chargeOrder/refund', method: 'post', data: refund })

/** A refund of an order. If several fields have one meaning, such as `refundNo` and `refundCode`, the first one with a value is used. */
export interface ChargeOrderRefund {
  refundNo?: string
  refundCode?: string
  id?: string
  /** "0" not submitted yet, "1" being refunded, "2" refunded, "3" failed. */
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
