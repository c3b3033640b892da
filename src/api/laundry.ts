import { requestPage, type PageRequest } from './request'

/** Clothes that are fetched, washed and brought back. Amounts are yuan. */
export interface LaundryOrder {
  id: string
  /** "pending_pickup", "washing", "returned", "completed" or "cancelled". */
  orderStatus?: string
  /** A value of the dictionary "laundry_service_type". */
  serviceType?: string
  createTime?: string
  payTime?: string
  pickupTime?: string
  contactName?: string
  roomNo?: string
  feeItemList?: { id?: string, feeItemId?: string, itemName?: string, quantity?: number | string }[]
  clothingAmount?: number | string
  doorDeliveryFee?: number | string
  /** An estimate until the clothes are counted. */
  orderMoney?: number | string
}

/** Without a status, all of the user's. */
export const listLaundryOrders = (params: PageRequest & { orderStatus?: string }) =>
  requestPage<LaundryOrder>({ url: '/app/laundryServiceOrder/list', params })
