import { formatServiceAddress, type UserAddress } from '@/api/address'
import type { ServiceOrder } from '@/api/serviceOrder'
import type { AppointmentTimeChoice } from '@/components/service/visit-times/VisitTimes.vue'
import type { LostRecordSearch } from '@/services/sendOnce'
import { store } from '@/store'
import { listUserOrders } from './api/serviceOrder'
import { isOver as isEnded } from './serviceOrders'

/** The service to book, and the card that pays for it. The card's page passes this data to the booking page. */
export interface CardBookingInfo {
  /** The service's name. */
  packageName: string
  specificationId: string
  packageOrderId: string
  packageId?: string
  /** The card's name. */
  names?: string
}

interface Wishes { info: CardBookingInfo, address: UserAddress, visit: AppointmentTimeChoice, remark: string }

export const toBooking = ({ info, address, visit, remark }: Wishes) => ({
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

/** Finds the booked visit in the user's orders if the answer to the booking got lost. */
export const visitArrival = ({ packageOrderId }: CardBookingInfo): LostRecordSearch<ReturnType<typeof toBooking>, ServiceOrder> => ({
  name: `card-visit:${packageOrderId}`,
  list: page => listUserOrders({ userId: store.userInfo.userId, ...page, appointmentStatus: '' }),
  isEnded,
  identifyBy: ['specificationId', 'appointmentTime', 'address', 'contactPhone', 'remark'],
})
