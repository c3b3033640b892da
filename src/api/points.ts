import { path, request, requestData } from './request'

/** A user's points in one community. */
export interface PointsAccount {
  totalIntegral?: number
}

export const getUserIntegral = (params: { communityId: string | number }) =>
  requestData<PointsAccount | undefined>({ url: '/app/integral/getUserIntegral', params })

/** What somebody has got for points. */
export interface PointsVoucher {
  id: string | number
  orderNo?: string
  itemName?: string
  /** "coupon" is worth money, anything else is goods. */
  itemType?: string
  itemCoverUrl?: string
  itemCover?: string
  itemDescription?: string
  pointsCost?: number
  expireTime?: string
  /** "0" to use, "1" used, "2" expired. */
  pointsStatus?: string
  /** By which staff write it off. */
  verifyCode?: string
}

export const findVoucher = (code: string) => requestData<PointsVoucher | undefined>({ url: path`/app/points/order/verify/${code}` })
export const writeOffVoucher = (verifyCode: string) => request({ url: '/app/points/order/verify', method: 'post', data: { verifyCode } })
