import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestList, requestPage, requestRecord, type Quietly } from './request'

export interface GoodsCategory {
  id: string | number
  categoryName: string
  coverImageUrl?: string
}

/** What somebody says about a thing that they sell. */
export interface GoodsDraft {
  categoryId: string | number
  categoryName: string
  title: string
  description: string
  contactPerson: string
  contactPhone: string
  /** Pictures: the ids of their files joined by commas. */
  goodsImages: string
  /** Joined by commas. */
  goodsTags: string
  /** In yuan. */
  price: number | string
  remark: string
  /** A value of the dictionary "goods_status": "0" on sale, "1" sold. */
  goodsStatus: string
}

/** Something second-hand that a neighbour sells. */
export interface ResaleGoods extends GoodsDraft {
  id: string | number
  userId: string | number
  neighborhoodId: string | number
  /** The pictures' addresses, joined by commas. */
  goodsImagesUrl?: string
  /** A value of the dictionary "approval_status": "0" pending, "1" approved, "2" rejected. */
  approvalStatus: string
  /** Why it was rejected, if the reviewer said so. */
  refuseReason?: string
}

export interface GoodsFilter {
  /** Empty for all. */
  categoryId: string | number
  title: string
}

const url = '/app/resaleGoods'

export const queryGoodsCategoryList = () => requestList<GoodsCategory>({ url: `${url}/queryGoodsCategoryList` })
/** What a community's residents have on sale. */
export const listResaleGoods = (params: PageRequest & GoodsFilter & { neighborhoodId: string | number }) =>
  requestPage<ResaleGoods>({ url: `${url}/list`, params: { ...params, goodsStatus: '0' } })
export const listMyResaleGoods = (params: PageRequest & GoodsFilter, quietly?: Quietly) =>
  requestPage<ResaleGoods>({ url: `${url}/myList`, params, ...quietly })
export const getResaleGoods = (id: string | number) => requestRecord<ResaleGoods>({ url: path`/app/resaleGoods/${id}` })

export const addResaleGoods = (data: GoodsDraft & { neighborhoodId: string | number }) => request({ url, method: 'post', data })
export const updateResaleGoods = (data: Partial<ResaleGoods>) => request({ url, method: 'put', data })
