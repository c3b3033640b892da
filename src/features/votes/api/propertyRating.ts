import { request, requestData } from '@/api/request'

/** What a resident thinks of their property company's last month. */
interface PropertyRating {
  communityId: string
  communityName: string
  propertyName: string
  /** Stars, from half a one to five. */
  rating: number
}

export interface PropertyRanking {
  deptName: string
  /** Its place; 1 is the best. */
  ranking: number
  averageRating: number | string
}

export interface PropertyRankings {
  /** The company of the community that was asked about. */
  currentRanking?: PropertyRanking | null
  rankingList?: PropertyRanking[] | null
}

export const rateProperty = (data: PropertyRating) => request({ url: '/app/community/rateProperty', method: 'post', data })

/** All companies at once. */
export const getPropertyRanking = (communityId: string) =>
  requestData<PropertyRankings>({
    url: '/app/community/propertyRankingWithCurrent', params: { pageNum: 1, pageSize: 10000, communityId },
  })
