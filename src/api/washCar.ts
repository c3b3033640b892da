import { requestPage, type PageRequest } from './request'

export interface WashCarOrder {
  orderNo: string
  /** "1" to be paid, "2" running, "3" finished, "9" didn't start. */
  payStatus?: string
  /** "1" the indoor machine that one serves oneself, any other the automatic one outdoors. */
  machineType?: string
  machineno?: string
  createTime?: string
  /** Yuan. */
  amount?: number | string
}

/** Without a status, all of the user's. */
export const listWashCarOrders = (params: PageRequest & { payStatus?: string }) =>
  requestPage<WashCarOrder>({ url: '/app/serviceWashCarOrder/list', params })
