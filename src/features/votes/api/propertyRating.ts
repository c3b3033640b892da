import { request, requestData } from '@/api/request'

/** A resident's rating of their property company for the last month. */
interface PropertyRating {
  communityId: string
  communityName: string
  propertyName: string
  /** From half a star to five. */
  rating: number
}

export interface PropertyRanking {
  deptName: string
  /** The company's place. 1 is the best. */
  ranking: number
  averageRating: number | string
}

export interface PropertyRankings {
  /** The company of the given community. */
  currentRanking?: PropertyRanking | null
  rankingList?: PropertyRanking[] | null
}

export const rateProperty = (data: PropertyRating) => request({ url: '/app/community/rateProperty', method: 'post', data })

/** Returns all companies in one answer, without pages. */
export const getPropertyRanking = (communityId: string) =>
  requestData<PropertyRankings>({
    url: '/app/community/propertyRankingWithCurrent', params: { pageNum: 1, pageSize: 10000, communityId },
  })
