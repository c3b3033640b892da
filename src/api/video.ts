/*
 * Asks the server for one page of videos, each with a title, a cover and a source address.
 */
import { requestPage } from '@/utils/request'
import type { PageRequest } from '@/utils/usePagedRows'

export interface PublishedVideo {
  videoTitle: string
  videoCoverUrl: string
  videoSourceUrl: string
}

export const listPublishedVideos = (page: PageRequest) =>
  requestPage<PublishedVideo>({ url: '/app/videoManage/list', params: page })
