import { path, request, requestAccepted, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'

export interface CornerShop {
  id: string
  shopName: string
  coverImageUrl: string
  /** The addresses of more pictures, joined by commas. */
  mediaFileUrl?: string
  /** 0 or empty if the shop has no ratings. */
  avgRating?: number | string
  totalRank?: number
  phone?: string
  address: string
}

export interface CornerShopCategory {
  id: string
  categoryName: string
}

/** Both fields are empty texts if the position is unknown. */
export interface ShopPosition {
  longitude: number | string
  latitude: number | string
}

export interface ShopRatingDraft {
  /** Half stars are possible. */
  rating: number | string
  content: string
  /** The ids of the pictures' files, joined by commas. */
  mediaFile: string
}

export interface ShopRating extends ShopRatingDraft {
  id: string
  shopId: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
  nickName: string
  avatar?: string
  createTime?: string
  /** Only the list of the user's own ratings has these fields. */
  shopName?: string
  coverImage?: string
}

const url = '/app/neighborhoodCornerShop'

export const listCornerShop = (params: PageRequest & Partial<ShopPosition> & {
  areaCode: string
  shopName?: string
  categoryId?: string
}) => requestPage<CornerShop>({ url: `${url}/list`, params })
export const listCornerShopCategories = (position: ShopPosition) =>
  requestList<CornerShopCategory>({ url: `${url}/category/list`, params: { ...position, enabled: 'Y' } })
export const getCornerShop = (id: string) => requestRecord<CornerShop>({ url: path`/app/neighborhoodCornerShop/${id}` })

export const listShopRatings = (params: PageRequest & { shopId: string }) => requestPage<ShopRating>({ url: `${url}/rating/list`, params })
export const listMyShopRatings = (params: PageRequest) =>
  requestPage<ShopRating>({ url: `${url}/rating/myList`, params })
export const addShopRating = (data: ShopRatingDraft & { shopId: string }) => requestAccepted({ url: `${url}/rating`, method: 'post', data })
export const deleteShopRating = (id: string) => request({ url: path`/app/neighborhoodCornerShop/rating/${id}`, method: 'delete' })
