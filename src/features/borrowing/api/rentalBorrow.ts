import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

export interface RentalItem {
  itemId: string
  itemName: string
  remainingStock: number
  /** A value of the dictionary "rental_category_type". */
  rentalCategoryType?: string
}

/** All times are written like "2025-03-08 14:05". */
export interface BorrowChoice {
  rentalItemId: string
  itemName: string
  /** "1" if staff bring the item to the resident's door, "0" if the resident collects it. */
  isHomeDelivery: string
  borrowerStock: number
  borrowTime: string
  planReturnTime: string
  /** One of `appConstants.rentalBorrowType`: the resident chose the item from the list, or scanned its QR code. */
  type: string
}

export interface BorrowRequest extends BorrowChoice {
  borrowerName: string
  contactInfo: string
}

/** Media fields contain file ids, joined by commas. */
export interface HandOver {
  outboundTime?: string
  outboundStock?: number
  outboundMedia?: string
  outboundRemark?: string
}

export interface ItemReturn {
  returnTime?: string
  inboundStock?: number
  /** "1" if the item is damaged, otherwise "0". */
  isDamage?: string
  returnMedia?: string
  returnRemark?: string
}

export interface BorrowRecord extends BorrowRequest, HandOver, ItemReturn {
  id: string
  /** One of `appConstants.rentalStatus`. */
  status: string
}

const url = '/app/rentalBorrowRecord'
const put = (action: string, data: unknown) => request({ url: `${url}${action}`, method: 'put', data: writeBack(data) })
const idsOf = ({ id, rentalItemId }: BorrowRecord) => ({ id, rentalItemId })

export const listRentalItems = async (params: { communityId?: string, itemName?: string }) =>
  (await requestPage<RentalItem>({ url: `${url}/queryRentalItemPage`, params })).rows

export const borrowItem = (data: BorrowRequest) => request({ url, method: 'post', data })

export const getBorrowing = (id: string) =>
  requestRecord<BorrowRecord>({ url: path`/app/rentalBorrowRecord/${id}` })

export const listOwnBorrowings = (params: PageRequest) => requestPage<BorrowRecord>({ url: `${url}/list`, params })
/** An empty status means every status. */
export const listCommunityBorrowings = (params: PageRequest & { status: string }) =>
  requestPage<BorrowRecord>({ url: `${url}/communityList`, params })

export const changeBorrowing = (borrowing: BorrowRecord) => put('', borrowing)
export const cancelBorrowing = (borrowing: BorrowRecord) => put('/residentCancel', idsOf(borrowing))
export const declineBorrowing = (borrowing: BorrowRecord) => put('/propertyCancel', idsOf(borrowing))
export const handOutItem = ({ id, outboundTime, outboundMedia = '', outboundRemark = '', outboundStock }: BorrowRecord) =>
  put('/outbound', { id, outboundTime, outboundMedia, outboundRemark, outboundStock })

export function restockItem({ id, returnTime, returnMedia = '', returnRemark = '', inboundStock, isDamage }: BorrowRecord) {
  const damage = isDamage === '1' ? { returnMedia, returnRemark } : { returnMedia: '', returnRemark: '' }
  return put('/restock', { id, returnTime, inboundStock, isDamage, ...damage })
}

export const deleteBorrowing = (id: string) => request({ url: path`/app/rentalBorrowRecord/${id}`, method: 'delete' })
