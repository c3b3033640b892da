import type { PageRequest } from '@/composables/usePagedRows'
import { requestPage } from './request'

/** A payment to a service point of the community. Amounts are yuan, as numbers or texts. */
export interface ChargeOrder {
  id: string | number
  /** Also the number of its payment. */
  orderCode: string
  servicePointName?: string
  areaName?: string
  /** The payer's, in the staff's lists. */
  phonenumber?: string
  /** As entered at the service point. */
  orderMoney?: number | string
  couponMoney?: number | string
  couponReason?: string
  /** What was paid. */
  realMoney?: number | string
  /** Refunded so far. */
  refundMoney?: number | string
  /** What can still be refunded. */
  finallyRealMoney?: number | string
  /** "1" to be paid, "2" failed or cancelled, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string | number
  /** "YYYY-MM-DD HH:mm:ss", perhaps with a "T" in it. */
  createTime?: string
  payTime?: string
  remark?: string
  payWay?: string
  orderMethod?: string
  channelCode?: string
}

/** The user's own; an empty status asks for all. */
export const listMyChargeOrders = (params: PageRequest & { payStatus: string }) =>
  requestPage<ChargeOrder>({ url: '/app/biz/charge/order/myPage', params })
