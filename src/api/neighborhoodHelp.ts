import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestData } from './request'

/** A neighbour's request for help. */
export interface HelpRequest {
  id: string
  avatar: string
  nickName: string
  createTime: string
  content: string
}

const base = '/app/neighborhoodHelp'

/** The rows lie within the reply's data. */
export const listNeighborhoodHelp = async (params: PageRequest & {
  neighborhoodId: string | number
  content?: string
  orderByLike?: string
}) => (await requestData<{ rows?: HelpRequest[] } | undefined>({ url: `${base}/list`, params })) ?? {}
export const likeNeighborhoodHelp = (helpId: string) => request({ url: `${base}/like`, method: 'post', data: { helpId } })
export const unlikeNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/like/${id}`, method: 'delete' })
export const uncollectNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/collect/${id}`, method: 'delete' })
export const cancelHelpByPublisher = (id: string, cancelReason: string) =>
  request({ url: path`/app/neighborhoodHelp/cancelByPublisher/${id}`, method: 'post', data: { cancelReason } })
