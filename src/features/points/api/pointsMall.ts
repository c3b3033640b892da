/** The goods that can be had for points, and the vouchers for them. */
import { path, request, requestData, requestPage, type Quietly, type PageRequest } from '@/api/request'

interface Goods {
  /** "coupon" for a voucher worth money. Any other value means goods. */
  itemType?: string
  pointsCost?: number
}

export interface PointsItem extends Goods {
  id: string
  name: string
  coverImgUrl?: string
  coverImg?: string
  /** The categories whose points may pay for it, separated by commas. Without any, all points may. */
  categoryCodes?: string
  /** "1": there are only as many as `stock` says. */
  stockType?: string
  stock?: number
  /** The number that a user may have. 0 means no limit. */
  exchangeLimit?: number
  userExchangedCount?: number
  description?: string
}

/** A voucher that a user has got for points. */
export interface PointsVoucher extends Goods {
  id: string
  orderNo?: string
  itemName?: string
  itemCoverUrl?: string
  itemCover?: string
  itemDescription?: string
  expireTime?: string
  /** "0" to use, "1" used, "2" expired. */
  pointsStatus?: string
  /** Staff write the voucher off by this code. */
  verifyCode?: string
}

const base = '/app/points'

export const listPointsItems = (params: PageRequest & { communityId?: string, name?: string }) =>
  requestPage<PointsItem>({ url: `${base}/item/list`, params })

export const exchangePoints = (data: { itemId: string, communityId: string, consumeCategory?: string }) =>
  request({ url: `${base}/exchange`, method: 'post', data })

export const listVouchers = (params: PageRequest & { pointsStatus: string }, quietly?: Quietly) =>
  requestPage<PointsVoucher>({ url: `${base}/order/my`, params, ...quietly })

export const findVoucher = (code: string, quietly?: Quietly) =>
  requestData<PointsVoucher>({ url: path`/app/points/order/verify/${code}`, ...quietly })
export const writeOffVoucher = (verifyCode: string) => request({ url: `${base}/order/verify`, method: 'post', data: { verifyCode } })
