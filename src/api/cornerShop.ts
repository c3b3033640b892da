import type { PageRequest } from '@/composables/usePagedRows'
import { requestData } from './request'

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

/** The rows lie within the reply's data. */
export const listCornerShop = async (params: PageRequest & {
  areaCode: string
  longitude?: number
  latitude?: number
  shopName?: string
  categoryId?: string
}) => (await requestData<{ rows?: CornerShop[] } | undefined>({ url: '/app/neighborhoodCornerShop/list', params })) ?? {}
