import type { PageRequest } from '@/composables/usePagedRows'
import { requestPage } from './request'

/** Goods that the mall recommends. */
export interface MallGoods {
  id: string | number
  name: string
  /** A path on the mall's picture server. */
  image: string
  tags?: string
  /** How many were sold. */
  sales?: number
  price: number | string
  /** The former price. */
  otPrice?: number | string
  hot?: boolean
}

export const listRecommendedGoods = (page: PageRequest) =>
  requestPage<MallGoods>({ url: '/app/ecommerce/mall/goods/recommend', params: page })
