import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

/** Something that the property lends to its residents. */
export interface RentalItem {
  itemId: string
  itemName: string
  remainingStock: number
  /** A value of the dictionary "rental_category_type". */
  rentalCategoryType?: string
}

/** The resident's choice. All times of a borrowing are texts to the minute: "2025-03-08 14:05". */
export interface BorrowChoice {
  rentalItemId: string
  itemName: string
  /** "1" brought to the door, "0" fetched. */
  isHomeDelivery: string
  borrowerStock: number
  borrowTime: string
  planReturnTime: string
  /** "0" booked, "1" taken by scanning the item's code. */
  type: string
}

export interface BorrowRequest extends BorrowChoice {
  borrowerName: string
  contactInfo: string
}

/** How the property hands the item out. The media of a borrowing are ids of files, joined by commas. */
export interface HandOver {
  outboundTime?: string
  outboundStock?: number
  outboundMedia?: string
  outboundRemark?: string
}

/** How the item came back. */
export interface ItemReturn {
  returnTime?: string
  inboundStock?: number
  /** "1" or "0". */
  isDamage?: string
  /** Pictures of the damage. The remark is about the damage too. */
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
/** Lists the borrowings of the community that the user works for. An empty status asks for all. */
export const listCommunityBorrowings = (params: PageRequest & { status: string }) =>
  requestPage<BorrowRecord>({ url: `${url}/communityList`, params })

export const changeBorrowing = (borrowing: BorrowRecord) => put('', borrowing)
export const cancelBorrowing = (borrowing: BorrowRecord) => put('/residentCancel', idsOf(borrowing))
export const declineBorrowing = (borrowing: BorrowRecord) => put('/propertyCancel', idsOf(borrowing))
export const handOutItem = ({ id, outboundTime, outboundMedia = '', outboundRemark = '', outboundStock }: BorrowRecord) =>
  put('/outbound', { id, outboundTime, outboundMedia, outboundRemark, outboundStock })

/** Pictures and remark are sent only for damage, even if something was entered before. */
export function restockItem({ id, returnTime, returnMedia = '', returnRemark = '', inboundStock, isDamage }: BorrowRecord) {
  const damage = isDamage === '1' ? { returnMedia, returnRemark } : { returnMedia: '', returnRemark: '' }
  return put('/restock', { id, returnTime, inboundStock, isDamage, ...damage })
}

export const deleteBorrowing = (id: string) => request({ url: path`/app/rentalBorrowRecord/${id}`, method: 'delete' })
