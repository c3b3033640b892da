import { requestPage, type PageRequest } from '@/api/request'

/** The amounts are in yuan. */
export interface CateringOrder {
  id: string
  /**
   * "0" unpaid, "10" paid, "20" being prepared, "30" ready for the user to fetch, "31" without a courier yet, "32" waiting for the
   * courier, "33" on its way, "40" completed, "90" cancelled.
   */
  status?: string
  statusName?: string
  regionName?: string
  canteenName?: string
  stallName?: string
  dishName?: string
  qty?: number
  mealDate?: string
  /** "self": the user fetches the meal. Any other value means that it is delivered. */
  deliveryType?: string
  payAmount?: number | string
  /** The amount before discounts. */
  totalAmount?: number | string
}

/** An empty `payStatus` means all meals. */
export const listCateringOrders = (params: PageRequest & { userId?: string, payStatus: string }) =>
  requestPage<CateringOrder>({ url: '/app/rms/list', params })
