import type { AvailableCoupon } from '@/api/coupon'
import { path, request, requestData, requestList, requestPage, type PageRequest, type Quietly } from '@/api/request'

/** A place of the community that collects money on the spot. */
export interface ChargeServicePoint {
  name?: string
  areaName?: string
  /** The scope of the coupons that are valid there. */
  couponUseScope?: string
}

/** A payment to a service point of the community. Amounts are yuan, as numbers or texts. */
export interface ChargeOrder {
  id: string
  /** The order's number, and that of its payment. */
  orderCode: string
  servicePointName?: string
  areaName?: string
  /** The payer's number. Only the staff's lists have it. */
  phonenumber?: string
  /** As entered at the service point. */
  orderMoney?: number | string
  couponMoney?: number | string
  couponReason?: string
  /** The amount that was paid. */
  realMoney?: number | string
  /** Refunded so far. */
  refundMoney?: number | string
  /** The amount that can still be refunded. */
  finallyRealMoney?: number | string
  /** "1" to be paid, "2" failed or cancelled, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string
  /** "YYYY-MM-DD HH:mm:ss", perhaps with a "T" in it. */
  createTime?: string
  payTime?: string
  remark?: string
  payWay?: string
  orderMethod?: string
  channelCode?: string
}

/** The user's own; an empty status asks for all. */
export const listMyChargeOrders = (params: PageRequest & { payStatus: string }, options?: Quietly) =>
  requestPage<ChargeOrder>({ url: '/app/biz/charge/order/myPage', params, ...options })

export const getChargeServicePoint = (id: string) =>
  requestData<ChargeServicePoint>({ url: path`/app/biz/charge/servicePoint/${id}` })

/** `orderAmount` is what was entered, before any coupon. */
export const listChargeOrderCoupons = (params: { servicePointId: string, couponUseScope: string, orderAmount: number }) =>
  requestList<AvailableCoupon>({ url: '/app/biz/charge/order/availableCoupons', params })

/** A payment at a service point. Without a coupon, a scope or a remark, the field is an empty text. */
export interface Charge {
  servicePointId: string
  /** The amount that the user has typed. The service takes the coupon off. */
  orderMoney: number
  userCouponId: string
  couponUseScope: string
  remark: string
}

export interface ChargePayWay {
  /** 1 online, 2 from the balance. */
  payChannel: number
  payChannelCode?: string
  /** WeChat's login code, in the mini-program. */
  code?: string
}

interface ChargePayResult {
  /** "BALANCE" or "ZERO" if the order is paid already. Otherwise the payment's parameters come along. */
  payRoute?: string
  orderCode?: string
  outTradeNo?: string
  orderNo?: string
}

/** Creates the order, and pays it or begins its payment. The cashier tells the user of a refusal. */
export const payChargeOrder = (charge: Charge & ChargePayWay) =>
  request<ChargePayResult | null>({ url: '/app/biz/charge/order/pay', params: charge, showErrorToast: false })

export const getChargeOrder = (orderCode: string, options?: Quietly) =>
  requestData<ChargeOrder>({ url: path`/app/biz/charge/order/${orderCode}`, ...options })

export const cancelPendingChargeOrder = (orderCode: string) =>
  request({ url: '/app/biz/charge/order/cancelPending', params: { orderCode }, quiet: true })

/** The filter of the staff's list. */
export interface ChargeOrderQuery {
  phonenumber?: string
  orderCode?: string
  payStatus?: string
  servicePointName?: string
  /** "YYYY-MM-DD HH:mm:ss" */
  'params[beginTime]'?: string
  'params[endTime]'?: string
}

/** Lists the orders of the service points that the user works for. */
export const listStaffChargeOrders = (params: PageRequest & ChargeOrderQuery) =>
  requestPage<ChargeOrder>({ url: '/app/biz/chargeOrder/list', params })

/** The sums of the listed orders. Each stands under one of several names. */
export const getChargeOrderSummary = (params: ChargeOrderQuery) =>
  requestData<Record<string, unknown>>({ url: '/app/biz/chargeOrder/summary', params, quiet: true })

export interface ChargeRefundRequest {
  orderCode: string
  refundAmount: number
  refundReason: string
}

export const refundChargeOrder = (refund: ChargeRefundRequest) =>
  request({ url: '/app/biz/chargeOrder/refund', method: 'post', data: refund })

/** A refund of an order. Several fields mean the same: the first one with a value is used. */
export interface ChargeOrderRefund {
  refundNo?: string
  refundCode?: string
  id?: string
  /** "0" to be submitted, "1" on its way, "2" refunded, "3" failed. */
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

export const listChargeOrderRefunds = async (orderId: string, options?: Quietly) => (await requestPage<ChargeOrderRefund>({
  url: '/app/biz/chargeOrder/refundList', params: { orderId, pageNum: 1, pageSize: 50 }, ...options,
})).rows
