import { requestPage, type PageRequest } from '@/api/request'
import type { AppointmentForm } from './service'

export const appointmentStates = { unpaid: '1', paid: '2', cancelled: '3', completed: '4' }

/** A visit that the user booked without paying immediately. */
export interface AppointmentOrder extends AppointmentForm {
  id: string
  serviceDetail?: string
  coverImageUrl?: string
  /** One of `appointmentStates`. */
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
