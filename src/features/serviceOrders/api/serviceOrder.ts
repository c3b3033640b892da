import type { AvailableCoupon } from '@/api/coupon'
import { withLoginCode, type PayWay } from '@/api/payWay'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type QuietOption } from '@/api/request'
import type { PriceAdjustment, ServiceOrder } from '@/api/serviceOrder'
import { addMissingFields } from '@/utils/shapes'

const userOrder = '/app/biz/benefit/userOrder'

export interface RefundChangePreview {
  modelName: string
  refundHint: string
  rescheduleHint: string
  refundRules: string[]
  rescheduleRules: string[]
}

export interface NewAppointmentTime extends Pick<ServiceOrder, 'id' | 'appointmentTime' | 'appointmentDate' | 'slotConfigId'> {
  /** Always `visitStates.accepted`. */
  appointmentStatus: string
}

/** Values of the dictionary "service_order_cancel_reason". */
export const visitCancelReasons = { other: '4' }

interface RefundApplication {
  orderId: string
  /** A value of the dictionary "appointment_order_refund_reason". */
  refundReason: string
  otherReason: string
  refundAmount?: number
  cardOrderId: string
}

/** With `needPay`, the server makes the change after the user has paid a fee. */
interface ChangeAnswer {
  needPay?: boolean
  adjustmentAmount?: number
  message?: string
}

export interface ChangePayment {
  priceAdjustmentsId?: string
  adjustmentAmount?: number
}

/** The server calculates the price itself, and ignores the amounts sent here. */
export type NewServiceOrder = Pick<ServiceOrder, 'addressLatitude' | 'addressLongitude' | 'addressId' | 'userId' | 'menuId'
  | 'serviceMenuName' | 'serviceId' | 'specificationId' | 'serviceName' | 'contactPerson' | 'contactPhone' | 'address'
  | 'appointmentTime' | 'appointmentDate' | 'slotConfigId' | 'prepayment' | 'appointmentStatus' | 'remark' | 'payStatus'
  | 'coverImageUrl' | 'orderMoney' | 'realMoney' | 'userCouponId'>

export interface ServiceOption {
  chargesValue: string | number
  title: string
  serviceId?: string
}

export const getUserOrder = async (id: string, options?: QuietOption) =>
  addMissingFields({ id }, await requestData<ServiceOrder>({ url: path`/app/biz/benefit/userOrder/${id}`, ...options }))

/** An empty status means all states. Without the user's id, the server may return the orders of all users. */
export const listUserOrders = (params: PageRequest & { userId: string | undefined, appointmentStatus: string }) =>
  requestPage<ServiceOrder>({ url: `${userOrder}/list`, params })

export const createUserOrder = (data: NewServiceOrder) =>
  requestId({ url: userOrder, method: 'post', data })

export const getAvailableCoupons = (params: { serviceId: string, specificationId: string, orderAmount: number }) =>
  requestList<AvailableCoupon>({ url: `${userOrder}/availableCoupons`, params })

/** The server refuses or returns nothing if the option can no longer be booked. */
export const getUserOrderSpecificationById = (specificationId: string) =>
  requestData<ServiceOption>({ url: `${userOrder}/getSpecificationById`, params: { specificationId } })

/** `otherReason` is the user's own text for `visitCancelReasons.other`. */
export const cancelUserOrder = (data: { id: string, cancelReason: string, otherReason: string }) =>
  request({ url: `${userOrder}/cancelOrder`, method: 'post', data })

/** Cancels an order whose time to pay has run out. */
export const cancelUserOrderByZero = (orderId: string) =>
  request({ url: `${userOrder}/cancelOrderByZero`, params: { orderId } })

export const getUserOrderRefundChangePreview = (id: string) =>
  requestData<Partial<RefundChangePreview>>({ url: path`/app/biz/benefit/userOrder/${id}/refund-change-preview` })

/** If the change costs a fee, the user must first pay with `confirmUserOrderReschedulePay`. */
export const editUserOrderAppointmentTime = (data: NewAppointmentTime) =>
  request<ChangeAnswer | undefined>({ url: `${userOrder}/editAppointmentTime`, method: 'put', data })

export const confirmUserOrderReschedulePay = (data: NewAppointmentTime) =>
  request<ChangePayment | undefined>({ url: `${userOrder}/confirmReschedulePay`, method: 'post', data })

export const applyUserOrderRefund = (data: RefundApplication) =>
  requestData<ChangeAnswer>({ url: `${userOrder}/applyRefund`, method: 'post', data })

export const confirmUserOrderRefundPay = (data: RefundApplication) =>
  request<ChangePayment | undefined>({ url: `${userOrder}/confirmRefundPay`, method: 'post', data })

type ReviewFields = 'id' | 'appointmentStatus' | 'userId' | 'commentTime' | 'ratingStars' | 'commentTags' | 'commentContent'
export const updateUserOrder = (data: Pick<ServiceOrder, ReviewFields>) =>
  request({ url: userOrder, method: 'put', data })

export const payUserOrder = (params: PayWay & { orderId: string }, code?: string) =>
  request({ url: withLoginCode(`${userOrder}/pay`, code), params })

/** A price adjustment is a payment for extra work. */
export const createServicePriceAdjustment = (data: Omit<PriceAdjustment, 'id'>) =>
  requestId({ url: '/app/biz/benefit/servicePriceAdjustments', method: 'post', data })

export const getServicePriceAdjustment = (id: string, options?: QuietOption) =>
  requestData<PriceAdjustment>({ url: path`/app/biz/benefit/servicePriceAdjustments/${id}`, ...options })

export const payServicePriceAdjustment = (params: PayWay & { priceAdjustmentsId: string, code?: string }) =>
  request({ url: '/app/biz/benefit/servicePriceAdjustments/pay', params })
