import { requestPage, type PageRequest } from '@/api/request'
import type { AppointmentForm } from './service'

/** A visit that was asked for without paying at once. */
export interface AppointmentOrder extends AppointmentForm {
  id: string
  serviceDetail?: string
  coverImageUrl?: string
  /** "1" unpaid, "2" paid, "3" cancelled, "4" completed. */
  appointmentStatus?: string
  /** The state as a text, for an order without `appointmentStatus`. */
  paymentStatus?: string
  createTime?: string
  payChannelLabel?: string
  /** The resident shows this code to the worker. */
  verifyCode?: string
}

/** An empty status stands for all of them. */
export const listAppointmentOrders = (params: PageRequest & { appointmentStatus: string }) =>
  requestPage<AppointmentOrder>({ url: '/app/userOrder/queryUserAppointmentOrderList', params })
