import { request, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** An item that the laundry washes, and its price. */
export interface LaundryFeeItem {
  id: string
  itemName?: string
  price?: number | string
  /** A value of the dictionary "laundry_fee_item_unit". */
  unit?: string
}

/** A line of an order. The service has several names for its amounts. */
export interface LaundryLine extends Partial<LaundryFeeItem> {
  feeItemId?: string
  quantity?: number | string
  unitPrice?: number | string
  itemPrice?: number | string
  subtotal?: number | string
  amount?: number | string
  itemAmount?: number | string
  lineAmount?: number | string
}

/** The offer of a community's laundry. */
interface LaundryCommunityService {
  serviceConfig?: {
    carouselImageUrl?: string
    /** "1" when it fetches and brings back. */
    doorDeliveryEnabled?: number | string
    doorDeliveryFee?: number | string
    minConsumeAmount?: number | string
    doorDeliveryDesc?: string
    washGuaranteeDesc?: string
    serviceInfo?: string
    ownerDiscountDesc?: string
  } | null
  feeScheme?: { laundryFeeItems?: LaundryFeeItem[] | null } | null
}

/** Clothes that are fetched, washed and brought back. Amounts are yuan. */
export interface LaundryOrder {
  id: string
  orderNo?: string
  communityId?: string
  /** "pending_pickup", "washing", "returned", "completed" or "cancelled". */
  orderStatus?: string
  /** A value of the dictionary "laundry_service_type". */
  serviceType?: string
  createTime?: string
  payTime?: string
  pickupTime?: string
  contactName?: string
  contactPhone?: string
  remark?: string
  roomNo?: string
  feeItemList?: LaundryLine[] | null
  clothingAmount?: number | string
  doorDeliveryFee?: number | string
  /** An estimate until the clothes are counted. */
  orderMoney?: number | string
}

/** Lists the user's orders, of all states without a status. Some come without an id, or without the time at which they were made. */
export async function listLaundryOrders(params: PageRequest & { orderStatus?: string }) {
  const { rows, ...answer } = await requestPage<LaundryOrder>({ url: '/app/laundryServiceOrder/list', params })
  return {
    ...answer,
    rows: rows.map(row => ({ ...row, id: row.id ?? row.orderNo, createTime: row.createTime || row.payTime })),
  }
}

export const getLaundryCommunityService = (communityId: string) =>
  requestRecord<LaundryCommunityService>({ url: '/app/laundryServiceOrder/communityService', params: { communityId } })

export const createLaundryOrder = (data: Omit<LaundryOrder, 'id'>) =>
  request({ url: '/app/laundryServiceOrder/order/create', method: 'post', data })
