import { path, request, requestData, requestPage, type QuietOption, type PageRequest } from '@/api/request'

interface Goods {
  /** "coupon" means that the item is a coupon. Any other value means goods. */
  itemType?: string
  pointsCost?: number
}

export interface PointsItem extends Goods {
  id: string
  name: string
  coverImgUrl?: string
  coverImg?: string
  /** The categories of points that can pay for the item, separated by commas. Empty means all categories. */
  categoryCodes?: string
  /** One of `stockTypes`. */
  stockType?: string
  stock?: number
  /** 0 means no limit. */
  exchangeLimit?: number
  userExchangedCount?: number
  description?: string
}

export interface PointsVoucher extends Goods {
  id: string
  orderNo?: string
  itemName?: string
  itemCoverUrl?: string
  itemCover?: string
  itemDescription?: string
  expireTime?: string
  /** One of `couponStates`. */
  pointsStatus?: string
  verifyCode?: string
}

const base = '/app/points'

export const listPointsItems = (params: PageRequest & { communityId?: string, name?: string }) =>
  requestPage<PointsItem>({ url: `${base}/item/list`, params })

export const exchangePoints = (data: { itemId: string, communityId: string, consumeCategory?: string }) =>
  request({ url: `${base}/exchange`, method: 'post', data })

export const listVouchers = (params: PageRequest & { pointsStatus: string }, quietly?: QuietOption) =>
  requestPage<PointsVoucher>({ url: `${base}/order/my`, params, ...quietly })

export const findVoucher = (code: string, quietly?: QuietOption) =>
  requestData<PointsVoucher>({ url: path`/app/points/order/verify/${code}`, ...quietly })
export const redeemVoucher = (verifyCode: string) => request({ url: `${base}/order/verify`, method: 'post', data: { verifyCode } })
