/** What people have earned in a community, and what became of it. */
import { request, requestData, requestPage, type PageRequest } from './request'

/** A user's points in one community. */
export interface PointsAccount {
  totalIntegral?: number
}

export interface PointsRecord {
  id?: string
  changeReason?: string
  createTime?: string
  /** Of the dictionary `integral_category`. */
  categoryCode?: string
  integralChange: number
}

interface PointsTransfer {
  toUserPhone: string
  toUserNickname: string
  integralAmount: string
  transferReason: string
  communityId: string
}

const base = '/app/integral'

export const getUserIntegral = (params: { communityId: string }) =>
  requestData<PointsAccount>({ url: `${base}/getUserIntegral`, params })

export const getUserIntegralByIntegralCategory = (params: { communityId: string, integralCategory: string }) =>
  requestData<PointsAccount>({ url: `${base}/getUserIntegralByIntegralCategory`, params })

/** How many points end with this year. */
export const getYearEndExpiringIntegralTotal = (params: { communityId: string }) =>
  requestData<number>({ url: `${base}/getYearEndExpiringIntegralTotal`, params })

export const listPointsRecords = (
  data: PageRequest & { communityId: string, changeDirection: 'INCOME' | 'EXPENSE' },
) => requestPage<PointsRecord>({ url: `${base}/getIntegralDetailList`, method: 'post', data })

export const transferPoints = (data: PointsTransfer) => request({ url: `${base}/transferToUser`, method: 'post', data })
