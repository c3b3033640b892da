import { request, requestPage, requestRecord, type PageRequest } from '@/api/request'

export interface LaundryFeeItem {
  id: string
  itemName?: string
  price?: number | string
  /** A value of the dictionary "laundry_fee_item_unit". */
  unit?: string
}

/** Servers use different names for the price of one item and for the amount of the line. */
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

interface LaundryCommunityService {
  serviceConfig?: {
    carouselImageUrl?: string
    /** "1" if the laundry fetches the clothes and brings them back. */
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

/** Amounts are in yuan. */
export interface LaundryOrder {
  id: string
  orderNo?: string
  communityId?: string
  /** "pending_pickup", "washing", "returned", "completed" or "cancelled". */
  orderStatus?: string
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
  /** The price. Until the laundry has counted the clothes, it is an estimate. */
  orderMoney?: number | string
}

/** The server may leave out an order's id. */
export async function listLaundryOrders(params: PageRequest & { orderStatus?: string }) {
  const { rows, ...answer } = await requestPage<LaundryOrder>({ url: '/app/laundryServiceOrder/list', params })
  return { ...answer, rows: rows.map(row => ({ ...row, id: row.id ?? row.orderNo })) }
}

export const getLaundryCommunityService = (communityId: string) =>
  requestRecord<LaundryCommunityService>({ url: '/app/laundryServiceOrder/communityService', params: { communityId } })

export const createLaundryOrder = (data: Omit<LaundryOrder, 'id'>) =>
  request({ url: '/app/laundryServiceOrder/order/create', method: 'post', data })
