import { asList } from '@/utils/shapes'
import { path, requestData } from './request'

/** `waiting` means the same as `paid`, and `finished` the same as `completed`. */
export const visitStates = {
  cancelled: '0', unpaid: '1', paid: '2', accepted: '3', inService: '4', completed: '5', waiting: '6', toBeReviewed: '7', finished: '8',
  refunding: '9', refunded: '10',
}

/** The values of `orderMethod`. */
export const orderMethods = { prepaidCard: '2' }

/** Amounts are in yuan. */
export interface ServiceOrder {
  id: string
  userId?: string
  userName?: string
  menuId?: string
  serviceMenuName?: string
  serviceId?: string
  serviceName?: string
  title?: string
  /** "Y" if the user books one of the times that the provider offers. */
  stockControlEnabled?: string
  specificationId?: string
  specificationName?: string
  coverImageUrl?: string
  /** "N" if the service is no longer sold. */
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
  orderMoney?: number
  /** The amount that the user pays, after the coupon's discount. */
  realMoney?: number
  userCouponId?: string
  couponMoney?: number
  couponReason?: string
  /** One of `visitStates`. */
  appointmentStatus?: string
  /** One of `payStates`. */
  payStatus?: string
  /** Seconds left to pay. */
  payTimeOutCountDown?: number
  payWay?: string
  channelCode?: string
  payTime?: string
  /** One of `orderMethods`, if the order was paid with a prepaid card. */
  orderMethod?: string
  cardOrderId?: string
  refundMoney?: number
  /** The part of `realMoney` that isn't refunded. */
  finallyRealMoney?: number
  ratingStars?: number
  commentContent?: string
  commentTime?: string
  /** Values of the dictionary "service_comment_tag", joined by commas. */
  commentTags?: string
  priceAdjustments?: PriceAdjustment[]
  /** The extra amount for more work than was booked. Only orders in a list have this field. */
  adjustmentAmount?: number
  employeeNickName?: string
  employeePhone?: string
  employeeSignInTime?: string
  createTime?: string
}

/** An order is over as soon as a refund has begun. */
export const isServiceOrderOver = ({ appointmentStatus = '' }: Pick<ServiceOrder, 'appointmentStatus'>) =>
  [visitStates.cancelled, visitStates.refunding, visitStates.refunded].includes(appointmentStatus)

/** The values of the dictionary "price_difference_reason" that mean something to the app. */
export const differenceReasons = { other: '4' }

/** An amount that the user pays in addition to the price of an order. */
export interface PriceAdjustment {
  id: string
  orderId?: string
  adjustmentAmount?: number
  /** A value of the dictionary "price_difference_reason". */
  reason?: string
  /** The reason in words, with `differenceReasons.other`. */
  otherReason?: string
  realMoney?: number
  payWay?: string
  channelCode?: string
  payTime?: string
  /** One of `payStates`. */
  payStatus?: string
  createTime?: string
}

interface ServiceTimeSlot {
  slotConfigId: string
  slotLabel: string
  /** "HH:mm" */
  startTime: string
  soldOut: boolean
  remaining: number
}

export async function getServiceAvailableSlots(serviceId: string, appointmentDate: string) {
  const url = path`/app/service/${serviceId}/availableSlots`
  const answer = await requestData<{ appointmentDate?: string, slots?: ServiceTimeSlot[] }>({ url, params: { appointmentDate } })
  return { appointmentDate: answer?.appointmentDate?.slice(0, 10) || appointmentDate, slots: asList<ServiceTimeSlot>(answer?.slots) }
}
