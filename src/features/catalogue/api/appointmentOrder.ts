import { requestPage, type PageRequest } from '@/api/request'
import type { AppointmentForm } from './service'

/** A visit that was asked for without paying at once. */
export interface AppointmentOrder extends AppointmentForm {
  id: string
  serviceDetail?: string
  coverImageUrl?: string
  /** "1" unpaid, "2" paid, "3" cancelled, "4" completed. */
  appointmentStatus?: string
  /** Says in words how an order without `appointmentStatus` stands. */
  paymentStatus?: string
  createTime?: string
  payChannelLabel?: string
  /** What the resident shows when the worker has come. */
  verifyCode?: string
}

/** An empty status stands for all of them. */
export const listAppointmentOrders = (params: PageRequest & { appointmentStatus: string }) =>
  requestPage<AppointmentOrder>({ url: '/app/userOrder/queryUserAppointmentOrderList', params })
