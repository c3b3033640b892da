import { path, request, requestAccepted, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** A small shop around the corner. */
export interface CornerShop {
  id: string
  shopName: string
  coverImageUrl: string
  /** More pictures, joined by commas. */
  mediaFileUrl?: string
  /** 0 or empty: not rated yet. */
  avgRating?: number | string
  /** Its place on the popularity list. */
  totalRank?: number
  phone?: string
  address: string
}

export interface CornerShopCategory {
  id: string
  categoryName: string
}

/** Empty texts when nobody knows it. */
export interface ShopPosition {
  longitude: number | string
  latitude: number | string
}

export interface ShopRatingDraft {
  /** Up to 5, also halves. */
  rating: number | string
  content: string
  /** Pictures: the ids of their files joined by commas. */
  mediaFile: string
}

/** What a resident says about a shop. */
export interface ShopRating extends ShopRatingDraft {
  id: string
  shopId: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrl?: string
  nickName: string
  avatar?: string
  createTime?: string
  /** The shop's, among the user's own ratings. */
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
