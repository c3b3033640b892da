import { path, request, requestData, requestPage } from '@/utils/request'
import type { PageRequest } from '@/utils/usePagedRows'
import type { AvailableCoupon } from './coupon'

/** A booked door-to-door service. Amounts are yuan. */
export interface ServiceOrder {
  id: string | number
  userId?: string | number
  /** The account that bought it. */
  userName?: string
  menuId?: string
  serviceMenuName?: string
  serviceId?: string
  serviceName?: string
  /** The service, as its own page shows it. */
  title?: string
  /** "Y" when its visits are booked from the provider's own slots. */
  stockControlEnabled?: string
  specificationId?: string
  specificationName?: string
  coverImageUrl?: string
  /** "N" when the service has been taken off the shelf. */
  enabled?: string
  addressId?: string
  address?: string
  addressLatitude?: number | string
  addressLongitude?: number | string
  contactPerson?: string
  contactPhone?: string
  /** "YYYY-MM-DD HH:mm-HH:mm" */
  appointmentTime?: string
  appointmentDate?: string
  slotConfigId?: string
  remark?: string
  prepayment?: number
  /** The price. */
  orderMoney?: number
  /** The price less the coupon: what is paid. */
  realMoney?: number
  userCouponId?: string
  couponMoney?: number
  couponReason?: string
  /**
   * "0" cancelled, "1" to be paid, "2" and "6" paid, "3" a worker is coming, "4" in service, "7" to be reviewed,
   * "5" and "8" completed, "9" refunding, "10" refunded.
   */
  appointmentStatus?: string | number
  /** "1" to be paid, "2" failed, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string | number
  /** Seconds left to pay. */
  payTimeOutCountDown?: number
  payWay?: string
  channelCode?: string
  payTime?: string
  /** "2": from a service card. */
  orderMethod?: string
  cardOrderId?: string
  refundMoney?: number
  /** What is kept after a refund. */
  finallyRealMoney?: number
  ratingStars?: number
  commentContent?: string
  commentTime?: string
  /** Values of the dictionary "service_comment_tag", joined by commas. */
  commentTags?: string
  priceAdjustments?: PriceAdjustment[]
  /** In lists: what was paid on top for extra work. */
  adjustmentAmount?: number
  employeeNickName?: string
  employeePhone?: string
  employeeSignInTime?: string
  createTime?: string
}

/** A payment that follows an order: a price difference, or the fee of a new date or of a refund. */
export interface PriceAdjustment {
  id: string | number
  orderId?: string | number
  adjustmentAmount?: number
  /** A value of the dictionary "price_difference_reason". */
  reason?: string
  otherReason?: string
  realMoney?: number
  payWay?: string
  channelCode?: string
  payTime?: string
  /** As for orders; only "3" is paid. */
  payStatus?: string | number
  createTime?: string
}

/** What a refund or a new date costs, in the service's words. */
export interface RefundChangePreview {
  modelName: string
  refundHint: string
  rescheduleHint: string
  refundRules: string[]
  rescheduleRules: string[]
}

/** What the app asks for; the service decides the price by itself. */
export type NewServiceOrder = Pick<ServiceOrder, 'addressLatitude' | 'addressLongitude' | 'addressId' | 'userId' | 'menuId'
  | 'serviceMenuName' | 'serviceId' | 'specificationId' | 'serviceName' | 'contactPerson' | 'contactPhone' | 'address'
  | 'appointmentTime' | 'appointmentDate' | 'slotConfigId' | 'prepayment' | 'appointmentStatus' | 'remark' | 'payStatus'
  | 'coverImageUrl' | 'orderMoney' | 'realMoney' | 'userCouponId'>

/** What an order's charge item costs today. */
export interface ServiceSpecification {
  chargesValue: string | number
  title: string
  serviceId?: string
}

/** From the balance by `payChannel` 2, online by a channel code. */
export interface PayWay {
  payChannel?: number
  channelCode?: string
}

/** WeChat's login code, of the mini-program, goes into the address. */
export const withCode = (url: string, code?: string) => code ? `${url}?code=${encodeURIComponent(code)}` : url

const userOrder = '/app/biz/benefit/userOrder'

export const getUserOrder = (id: string | number) => requestData<ServiceOrder | undefined>({ url: path`/app/biz/benefit/userOrder/${id}` })

/** An empty status asks for all. */
export const listUserOrders = (params: PageRequest & { userId?: string | number, appointmentStatus: string }) =>
  requestPage<ServiceOrder>({ url: `${userOrder}/list`, params })

/** Answers the new order's id. */
export const createUserOrder = (data: NewServiceOrder) =>
  requestData<string | number | undefined>({ url: userOrder, method: 'post', data })

export const getAvailableCoupons = async (params: { serviceId: string, specificationId: string, orderAmount: number }) =>
  await requestData<AvailableCoupon[] | undefined>({ url: `${userOrder}/availableCoupons`, params }) ?? []

/** Refused when the item can't be booked any more. */
export const getUserOrderSpecificationById = (specificationId: string) =>
  requestData<ServiceSpecification>({ url: `${userOrder}/getSpecificationById`, params: { specificationId } })

/** Gives up an order whose time to pay has run out. */
export const cancelUserOrderByZero = (orderId: string | number) =>
  request({ url: `${userOrder}/cancelOrderByZero`, params: { orderId } })

/** Whoever takes money tells the user of a refusal, here and in the requests to pay for other orders. */
export const payUserOrder = (params: PayWay & { orderId: string | number }, code?: string) =>
  request({ url: withCode(`${userOrder}/pay`, code), params, showErrorToast: false })

export const getServicePriceAdjustment = (id: string | number) =>
  requestData<PriceAdjustment | undefined>({ url: path`/app/biz/benefit/servicePriceAdjustments/${id}` })

export const payServicePriceAdjustment = (params: PayWay & { priceAdjustmentsId: string | number, code?: string }) =>
  request({ url: '/app/biz/benefit/servicePriceAdjustments/pay', params, showErrorToast: false })
