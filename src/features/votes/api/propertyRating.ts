/*
 * Sends a resident's rating and loads the ranking of the property companies for a community.
 */
import { request, requestData } from '@/api/request'

/** A resident's rating of the property company for the previous month. */
interface PropertyRating {
  communityId: string
  communityName: string
  propertyName: string
  /** From 0.5 to 5 stars. */
  rating: number
}

export interface PropertyRanking {
  deptName: string
  ranking: number
  /**
   * May arrive as text, so convert it before calculating with it.
   */
  averageRating: number | string
}

export interface PropertyRankings {
  currentRanking?: PropertyRanking | null
  rankingList?: PropertyRanking[] | null
}

export const rateProperty = (data: PropertyRating) => request({ url: '/app/community/rateProperty', method: 'post', data })

/**
 * Asks for a single page of up to 10000 entries, so callers get the ranking without paging.
 */
export const getPropertyRanking = (communityId: string) =>
  requestData<PropertyRankings>({
    url: '/app/community/propertyRankingWithCurrent', params: { pageNum: 1, pageSize: 10000, communityId },
  })
