import { requestPage, type PageRequest } from '@/api/request'

/** A meal ordered in one of the community's canteens. Amounts are yuan. */
export interface CateringOrder {
  id: string
  /**
   * "0" to be paid, "10" paid, "20" being prepared, "30" to be picked up, "31" without a courier yet, "32" waiting for the
   * courier, "33" on its way, "40" completed, "90" cancelled.
   */
  status?: string
  /** The status in the platform's own words. */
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
  /** Before discounts. */
  totalAmount?: number | string
}

/** An empty status asks for all. */
export const listCateringOrders = (params: PageRequest & { userId?: string, payStatus: string }) =>
  requestPage<CateringOrder>({ url: '/app/rms/list', params })
