import type { PageRequest } from '@/composables/usePagedRows'
import { requestPage } from './request'

export interface CornerShop {
  id: string
  shopName: string
  coverImageUrl: string
  /** 0 or empty: not rated yet. */
  avgRating?: number | string
  /** Its place on the popularity list. */
  totalRank?: number
  address: string
}

export const listCornerShop = (params: PageRequest & {
  areaCode: string
  longitude?: number
  latitude?: number
  shopName?: string
  categoryId?: string
}) => requestPage<CornerShop>({ url: '/app/neighborhoodCornerShop/list', params })
