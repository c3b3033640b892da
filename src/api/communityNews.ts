import type { PageRequest } from '@/composables/usePagedRows'
import { requestPage } from './request'

/** What the community's property tells its residents. */
export interface CommunityNews {
  id: string | number
  title: string
  publishTime?: string
  coverImageUrl?: string
  /** HTML, as the property's editor wrote it. */
  content?: string
}

export const newsTypes = { notice: 1, hotTopic: 2, convenience: 3, publicWelfare: 4 } as const
export type NewsType = typeof newsTypes[keyof typeof newsTypes]

export const getCommunityNewsList = (params: PageRequest & { newsType: NewsType, communityId: string | number }) =>
  requestPage<CommunityNews>({ url: '/app/communityNews/list', params })
