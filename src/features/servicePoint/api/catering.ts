import { requestPage, type PageRequest } from '@/api/request'

/** `ready` means that the user can fetch the meal. */
export const cateringStates = {
  unpaid: '0', paid: '10', preparing: '20', ready: '30', withoutCourier: '31', waitingForCourier: '32', onTheWay: '33', completed: '40',
  cancelled: '90',
}

/** The amounts are in yuan. */
export interface CateringOrder {
  id: string
  /** One of `cateringStates`. */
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
