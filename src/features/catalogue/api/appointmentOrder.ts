import { requestPage, type PageRequest } from '@/api/request'
import type { AppointmentForm } from './service'

/** A visit that the user booked without paying immediately. */
export interface AppointmentOrder extends AppointmentForm {
  id: string
  serviceDetail?: string
  coverImageUrl?: string
  /** "1" unpaid, "2" paid, "3" cancelled, "4" completed. */
  appointmentStatus?: string
  /** The status as a text, for orders without `appointmentStatus`. */
  paymentStatus?: string
  createTime?: string
  payChannelLabel?: string
  verifyCode?: string
}

/** An empty `appointmentStatus` means all appointments. */
export const listAppointmentOrders = (params: PageRequest & { appointmentStatus: string }) =>
  requestPage<AppointmentOrder>({ url: '/app/userOrder/queryUserAppointmentOrderList', params })
