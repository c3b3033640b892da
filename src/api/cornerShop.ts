import { requestData } from '@/utils/request'
import type { PageRequest } from '@/utils/usePagedRows'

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
