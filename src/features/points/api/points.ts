/*
 * Wraps the points endpoints under one base path: the balance of a category, the points that
 * expire at the end of the year, the list of records and the transfer to another user. The two
 * reads send their filters as URL parameters, while the list and the transfer use POST with a
 * body.
 */
import type { PointsAccount } from '@/api/points'
import { request, requestData, requestPage, type PageRequest } from '@/api/request'

const base = '/app/integral'

export interface PointsRecord {
  id?: string
  changeReason?: string
  createTime?: string
  /** A value of the dictionary `integral_category`. */
  categoryCode?: string
  /** Negative for points that the user has spent or given away. */
  integralChange: number
}

export interface PointsTransfer {
  toUserPhone: string
  toUserNickname: string
  /**
   * A string, unlike the numeric `integralChange` of a record, so convert it before comparing the
   * two.
   */
  integralAmount: string
  transferReason: string
  communityId: string
}

export const getUserIntegralByIntegralCategory = (params: { communityId: string, integralCategory: string }) =>
  requestData<PointsAccount>({ url: `${base}/getUserIntegralByIntegralCategory`, params })

export const getYearEndExpiringIntegralTotal = (params: { communityId: string }) =>
  requestData<number>({ url: `${base}/getYearEndExpiringIntegralTotal`, params })

/**
 * The direction is required, so showing both income and expenses takes two calls.
 */
export const listPointsRecords = (
  data: PageRequest & { communityId: string, changeDirection: 'INCOME' | 'EXPENSE' },
) => requestPage<PointsRecord>({ url: `${base}/getIntegralDetailList`, method: 'post', data })

export const transferPoints = (data: PointsTransfer) => request({ url: `${base}/transferToUser`, method: 'post', data })
