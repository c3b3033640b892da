/*
 * Turns the user's choices for a visit on a prepaid card into the booking request, and describes
 * how to find that booking among the user's service orders. The search names fields of the same
 * booking object, so a change to a field's name or format in the booking also affects the search.
 */
import { formatServiceAddress, type UserAddress } from '@/api/address'
import { isServiceOrderOver, type ServiceOrder } from '@/api/serviceOrder'
import type { AppointmentTimeChoice } from '@/components/service/visit-times/VisitTimes.vue'
import type { LostRecordSearch } from '@/services/lostRecord'
import { store } from '@/store'
import { listUserOrders } from './api/serviceOrder'

export interface CardBookingInfo {
  /** The service's name. */
  packageName: string
  specificationId: string
  packageOrderId: string
  packageId?: string
  /** The name of the prepaid card. */
  names?: string
}

interface Choices { info: CardBookingInfo, address: UserAddress, visit: AppointmentTimeChoice, remark: string }

/**
 * A ready `appointmentTime` wins. If it is missing or empty, the date "2026-05-01" and the time
 * "09:00" become "2026-05-01 09:00".
 */
export const toBooking = ({ info, address, visit, remark }: Choices) => ({
  addressLatitude: address.addressLatitude,
  addressLongitude: address.addressLongitude,
  addressId: address.id,
  contactPerson: address.contactPerson,
  contactPhone: address.contactPhone,
  address: formatServiceAddress(address),
  appointmentTime: visit.appointmentTime || `${visit.date} ${visit.time}`,
  appointmentDate: visit.appointmentDate || visit.date,
  slotConfigId: visit.slotConfigId ?? '',
  packageOrderId: info.packageOrderId,
  packageId: info.packageId,
  specificationId: info.specificationId,
  remark,
  orderMoney: 0,
})

export const lostVisitSearch = ({ packageOrderId }: CardBookingInfo): LostRecordSearch<ReturnType<typeof toBooking>, ServiceOrder> => ({
  name: `card-visit:${packageOrderId}`,
  // The empty status stands after the spread so that nothing in `page` can narrow the search to
  // one state.
  list: page => listUserOrders({ userId: store.userInfo.userId, ...page, appointmentStatus: '' }),
  isEnded: isServiceOrderOver,
  identifyBy: ['specificationId', 'appointmentTime', 'address', 'contactPhone', 'remark'],
})
