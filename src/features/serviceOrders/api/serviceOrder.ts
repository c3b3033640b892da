import type { AvailableCoupon } from '@/api/coupon'
import { withLoginCode, type PayWay } from '@/api/payWay'
import { path, request, requestData, requestId, requestList, requestPage, type PageRequest, type Quietly } from '@/api/request'
import type { PriceAdjustment, ServiceOrder } from '@/api/serviceOrder'
import { addMissingFields } from '@/utils/shapes'

const userOrder = '/app/biz/benefit/userOrder'

/** The service's rules for refunds and new times, as texts. */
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

/** The change is made, or has a fee that is paid first. */
interface ChangeAnswer {
  needPay?: boolean
  adjustmentAmount?: number
  message?: string
}

export interface ChangePayment {
  priceAdjustmentsId?: string
  adjustmentAmount?: number
}

/** The fields of a new order. The service decides the price by itself. */
export type NewServiceOrder = Pick<ServiceOrder, 'addressLatitude' | 'addressLongitude' | 'addressId' | 'userId' | 'menuId'
  | 'serviceMenuName' | 'serviceId' | 'specificationId' | 'serviceName' | 'contactPerson' | 'contactPhone' | 'address'
  | 'appointmentTime' | 'appointmentDate' | 'slotConfigId' | 'prepayment' | 'appointmentStatus' | 'remark' | 'payStatus'
  | 'coverImageUrl' | 'orderMoney' | 'realMoney' | 'userCouponId'>

/** An option of a service, with today's price. */
export interface ServiceOption {
  chargesValue: string | number
  title: string
  serviceId?: string
}

export const getUserOrder = async (id: string, options?: Quietly) =>
  addMissingFields({ id }, await requestData<ServiceOrder>({ url: path`/app/biz/benefit/userOrder/${id}`, ...options }))

/** An empty status asks for all. Without the user's id the service may answer everybody's. */
export const listUserOrders = (params: PageRequest & { userId: string | undefined, appointmentStatus: string }) =>
  requestPage<ServiceOrder>({ url: `${userOrder}/list`, params })

/** Returns the new order's id. */
export const createUserOrder = (data: NewServiceOrder) =>
  requestId({ url: userOrder, method: 'post', data })

export const getAvailableCoupons = (params: { serviceId: string, specificationId: string, orderAmount: number }) =>
  requestList<AvailableCoupon>({ url: `${userOrder}/availableCoupons`, params })

/** If the option can't be booked any more, the service refuses, or answers nothing. */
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

/** The service makes a change with a fee once that is paid. `confirm…` returns the payment. */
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

/** The payment tells the user of a refusal, so the request itself says nothing. The same goes for other orders. */
export const payUserOrder = (params: PayWay & { orderId: string }, code?: string) =>
  request({ url: withLoginCode(`${userOrder}/pay`, code), params, showErrorToast: false })

/** Creates a payment for extra work, and returns its id. */
export const createServicePriceAdjustment = (data: Omit<PriceAdjustment, 'id'>) =>
  requestId({ url: '/app/biz/benefit/servicePriceAdjustments', method: 'post', data })

export const getServicePriceAdjustment = (id: string, options?: Quietly) =>
  requestData<PriceAdjustment>({ url: path`/app/biz/benefit/servicePriceAdjustments/${id}`, ...options })

export const payServicePriceAdjustment = (params: PayWay & { priceAdjustmentsId: string, code?: string }) =>
  request({ url: '/app/biz/benefit/servicePriceAdjustments/pay', params, showErrorToast: false })
