import { asList } from '@/utils/shapes'
import { path, requestData } from './request'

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
  /** The amount that isn't refunded. */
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

export async function getServiceAvailableSlots(serviceId: string, appointmentDate: string) {
  const url = path`/app/service/${serviceId}/availableSlots`
  const answer = await requestData<{ appointmentDate?: string, slots?: ServiceTimeSlot[] }>({ url, params: { appointmentDate } })
  return { appointmentDate: answer?.appointmentDate?.slice(0, 10) || appointmentDate, slots: asList<ServiceTimeSlot>(answer?.slots) }
}
