/*
 * Wraps the server calls for second-hand goods: their categories, the lists, a single item, and
 * adding or changing one. New goods are sent as on sale, and the neighbourhood's list asks only
 * for goods in that state, while the user's own list sends no state.
 */
import { path, request, requestList, requestPage, requestRecord, type PageRequest } from '@/api/request'

export const goodsStates = { onSale: '0', sold: '1' }

export interface GoodsCategory {
  id: string
  categoryName: string
  coverImageUrl?: string
}

export interface GoodsDraft {
  categoryId: string
  categoryName: string
  title: string
  description: string
  contactPerson: string
  contactPhone: string
  /** The ids of the pictures' files, joined by commas. */
  goodsImages: string
  /** Tags, joined by commas. */
  goodsTags: string
  /** The price in yuan. */
  price: number | string
  remark: string
}

export interface ResaleGoods extends GoodsDraft {
  id: string
  userId: string
  neighborhoodId: string
  /** One of `goodsStates`. */
  goodsStatus: string
  /** The pictures' addresses, joined by commas. */
  goodsImagesUrl?: string
  /** One of `approvalStates`. */
  approvalStatus: string
  refuseReason?: string
}

export interface GoodsFilter {
  /** An empty text means all categories. */
  categoryId: string
  title: string
}

const url = '/app/resaleGoods'

export const queryGoodsCategoryList = () => requestList<GoodsCategory>({ url: `${url}/queryGoodsCategoryList` })
/**
 * The state is spread in last, so it wins even if `params` happens to hold another one.
 */
export const listResaleGoods = (params: PageRequest & GoodsFilter & { neighborhoodId: string }) =>
  requestPage<ResaleGoods>({ url: `${url}/list`, params: { ...params, goodsStatus: goodsStates.onSale } })
export const listMyResaleGoods = (params: PageRequest & GoodsFilter) =>
  requestPage<ResaleGoods>({ url: `${url}/myList`, params })
export const getResaleGoods = (id: string) => requestRecord<ResaleGoods>({ url: path`/app/resaleGoods/${id}` })

/**
 * As in the list, the fixed state comes last, so a caller can't add goods that are already sold.
 */
export const addResaleGoods = (data: Partial<GoodsDraft> & { neighborhoodId: string }) =>
  request({ url, method: 'post', data: { ...data, goodsStatus: goodsStates.onSale } })
/**
 * `Partial` makes `id` optional, but the address has no id in it, so the body is the only place
 * that says which item to change.
 */
export const updateResaleGoods = (data: Partial<ResaleGoods>) => request({ url, method: 'put', data, latest: getResaleGoods })
