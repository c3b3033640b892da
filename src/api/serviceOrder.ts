import { asList } from '@/utils/shapes'
import type { AvailableCoupon } from './coupon'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type Quietly } from './request'

/** A booked door-to-door service. Amounts are yuan. */
export interface ServiceOrder {
  id: string
  userId?: string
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
  appointmentStatus?: string
  /** "1" to be paid, "2" failed, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string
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
  id: string
  orderId?: string
  adjustmentAmount?: number
  /** A value of the dictionary "price_difference_reason". */
  reason?: string
  otherReason?: string
  realMoney?: number
  payWay?: string
  channelCode?: string
  payTime?: string
  /** As for orders; only "3" is paid. */
  payStatus?: string
  createTime?: string
}

/** One slot of a provider's stock on a day. */
interface ServiceTimeSlot {
  slotConfigId: string
  slotLabel: string
  /** "HH:mm" */
  startTime: string
  soldOut: boolean
  remaining: number
}

/** What a refund or a new date costs, in the service's words. */
export interface RefundChangePreview {
  modelName: string
  refundHint: string
  rescheduleHint: string
  refundRules: string[]
  rescheduleRules: string[]
}

/** Another date for an order; its status goes back to "3". */
export interface NewAppointmentTime extends Pick<ServiceOrder, 'id' | 'appointmentTime' | 'appointmentDate' | 'slotConfigId'> {
  appointmentStatus: '3'
}

interface RefundApplication {
  orderId: string
  /** A value of the dictionary "appointment_order_refund_reason". */
  refundReason: string
  otherReason: string
  refundAmount?: number
  cardOrderId: string
}

/** The change is made, or has its price. */
interface ChangeAnswer {
  needPay?: boolean
  adjustmentAmount?: number
  message?: string
}

export interface ChangePayment {
  priceAdjustmentsId?: string
  adjustmentAmount?: number
}

/** What the app asks for; the service decides the price by itself. */
export type NewServiceOrder = Pick<ServiceOrder, 'addressLatitude' | 'addressLongitude' | 'addressId' | 'userId' | 'menuId'
  | 'serviceMenuName' | 'serviceId' | 'specificationId' | 'serviceName' | 'contactPerson' | 'contactPhone' | 'address'
  | 'appointmentTime' | 'appointmentDate' | 'slotConfigId' | 'prepayment' | 'appointmentStatus' | 'remark' | 'payStatus'
  | 'coverImageUrl' | 'orderMoney' | 'realMoney' | 'userCouponId'>

/** What an order's charge item costs today. */
export interface ServiceOption {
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

export const getUserOrder = (id: string, options?: Quietly) =>
  requestData<ServiceOrder>({ url: path`/app/biz/benefit/userOrder/${id}`, ...options })

/** An empty status asks for all. Without the user's id the service may answer everybody's. */
export const listUserOrders = (params: PageRequest & { userId: string | undefined, appointmentStatus: string }) =>
  requestPage<ServiceOrder>({ url: `${userOrder}/list`, params })

/** Answers the new order's id. */
export const createUserOrder = (data: NewServiceOrder) =>
  requestId({ url: userOrder, method: 'post', data })

export const getAvailableCoupons = (params: { serviceId: string, specificationId: string, orderAmount: number }) =>
  requestList<AvailableCoupon>({ url: `${userOrder}/availableCoupons`, params })

export async function getServiceAvailableSlots(serviceId: string, appointmentDate: string) {
  const url = path`/app/service/${serviceId}/availableSlots`
  const answer = await requestData<{ appointmentDate?: string, slots?: ServiceTimeSlot[] }>({ url, params: { appointmentDate } })
  return { appointmentDate, ...answer, slots: asList<ServiceTimeSlot>(answer?.slots) }
}

/** Refused, or none, when the item can't be booked any more. */
export const getUserOrderSpecificationById = (specificationId: string) =>
  requestData<ServiceOption>({ url: `${userOrder}/getSpecificationById`, params: { specificationId } })

/** `cancelReason` is a value of the dictionary "service_order_cancel_reason"; "4" goes with a reason in words. */
export const cancelUserOrder = (data: { id: string, cancelReason: string, otherReason: string }) =>
  request({ url: `${userOrder}/cancelOrder`, method: 'post', data })

/** Gives up an order whose time to pay has run out. */
export const cancelUserOrderByZero = (orderId: string) =>
  request({ url: `${userOrder}/cancelOrderByZero`, params: { orderId } })

export const getUserOrderRefundChangePreview = (id: string) =>
  requestData<Partial<RefundChangePreview>>({ url: path`/app/biz/benefit/userOrder/${id}/refund-change-preview` })

/** Changes that cost something are only made once they are paid for: `confirm…` answers the payment to be made. */
export const editUserOrderAppointmentTime = (data: NewAppointmentTime) =>
  request<ChangeAnswer | undefined>({ url: `${userOrder}/editAppointmentTime`, method: 'put', data })

export const confirmUserOrderReschedulePay = (data: NewAppointmentTime) =>
  request<ChangePayment | undefined>({ url: `${userOrder}/confirmReschedulePay`, method: 'post', data })

export const applyUserOrderRefund = (data: RefundApplication) =>
  requestData<ChangeAnswer>({ url: `${userOrder}/applyRefund`, method: 'post', data })

export const confirmUserOrderRefundPay = (data: RefundApplication) =>
  request<ChangePayment | undefined>({ url: `${userOrder}/confirmRefundPay`, method: 'post', data })

/** Sends the resident's review. */
type ReviewFields = 'id' | 'appointmentStatus' | 'userId' | 'commentTime' | 'ratingStars' | 'commentTags' | 'commentContent'
export const updateUserOrder = (data: Pick<ServiceOrder, ReviewFields>) =>
  request({ url: userOrder, method: 'put', data })

/** Whoever takes money tells the user of a refusal, here and in the requests to pay for other orders. */
export const payUserOrder = (params: PayWay & { orderId: string }, code?: string) =>
  request({ url: withCode(`${userOrder}/pay`, code), params, showErrorToast: false })

/** Asks for a payment for extra work; answers its id. */
export const createServicePriceAdjustment = (data: Omit<PriceAdjustment, 'id'>) =>
  requestId({ url: '/app/biz/benefit/servicePriceAdjustments', method: 'post', data })

export const getServicePriceAdjustment = (id: string, options?: Quietly) =>
  requestData<PriceAdjustment>({ url: path`/app/biz/benefit/servicePriceAdjustments/${id}`, ...options })

export const payServicePriceAdjustment = (params: PayWay & { priceAdjustmentsId: string, code?: string }) =>
  request({ url: '/app/biz/benefit/servicePriceAdjustments/pay', params, showErrorToast: false })
