import { requestPage, type PageRequest } from '@/api/request'
import type { AppointmentForm } from './service'

/** A visit that the user booked without paying at once. */
export interface AppointmentOrder extends AppointmentForm {
  id: string
  serviceDetail?: string
  coverImageUrl?: string
  /** "1" unpaid, "2" paid, "3" cancelled, "4" completed. */
  appointmentStatus?: string
  /** The status as a text. The app shows it if the order has no `appointmentStatus`. */
  paymentStatus?: string
  createTime?: string
  payChannelLabel?: string
  /** The resident shows this code to the worker who comes to the visit. */
  verifyCode?: string
}

/** Lists the user's appointments. An empty `appointmentStatus` means all of them. */
export const listAppointmentOrders = (params: PageRequest & { appointmentStatus: string }) =>
  requestPage<AppointmentOrder>({ url: '/app/userOrder/queryUserAppointmentOrderList', params })
