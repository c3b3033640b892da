import { path, requestPage, requestRecord, type PageRequest } from '@/api/request'

export interface CommunityNews {
  id: string
  title: string
  publishTime?: string
  /** The addresses of one or several pictures, joined by commas. */
  coverImageUrl?: string
  /** The text of the article, as HTML. */
  content?: string
  communityName?: string
}

export const newsTypes = { notice: 1, hotTopic: 2, convenience: 3, publicWelfare: 4 } as const
type NewsType = typeof newsTypes[keyof typeof newsTypes]

export interface NewsQuery {
  /** An empty text means all types. */
  newsType: NewsType | string
  communityId: string
  /** The server expects 2 for hot topics. */
  activityType?: number
}

export const getCommunityNewsList = (params: PageRequest & NewsQuery) =>
  requestPage<CommunityNews>({ url: '/app/communityNews/list', params })

export const getCommunityNews = (id: string) => requestRecord<CommunityNews>({ url: path`/app/communityNews/${id}` })

export const getNeighborhoodNewsList = ({ communityId: neighborhoodId, ...params }: PageRequest & NewsQuery) =>
  requestPage<CommunityNews>({ url: '/app/neighborhoodNews/list', params: { ...params, neighborhoodId } })
export const getNeighborhoodNews = (id: string) => requestRecord<CommunityNews>({ url: path`/app/neighborhoodNews/${id}` })
