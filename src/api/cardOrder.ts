import { path, request, requestData, type Quietly } from './request'
import type { PayWay } from './serviceOrder'

/** The purchase of a service card. */
export interface CardOrder {
  id: string | number
  /** "1" to be paid, "2" cancelled, "3" paid, "4" refunded, "5" refunding, "6" refund failed. */
  payStatus?: string | number
  [field: string]: unknown
}

export const getServicePackageOrder = (id: string | number, options?: Quietly) =>
  requestData<CardOrder | undefined>({ url: path`/app/biz/benefit/servicePackageOrder/${id}`, ...options })

export const payServicePackageOrder = (params: PayWay & { orderId: string | number, code?: string }) =>
  request({ url: '/app/biz/benefit/servicePackageOrder/pay', params, showErrorToast: false })
