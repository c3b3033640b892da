/*
 * Fetches published videos one page at a time; the page request is sent on unchanged.
 */
import { requestPage, type PageRequest } from '@/api/request'

export interface PublishedVideo {
  videoTitle: string
  videoCoverUrl: string
  videoSourceUrl: string
}

export const listPublishedVideos = (page: PageRequest) =>
  requestPage<PublishedVideo>({ url: '/app/videoManage/list', params: page })
