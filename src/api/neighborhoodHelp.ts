/*
 * Lists requests for help page by page and sends the user's changes to them. The list goes through
 * `requestPage`, which marks it as read-only, while the others go through plain `request`.
 */
import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestPage } from './request'

/** A neighbour's request for help. */
export interface HelpRequest {
  id: string
  avatar: string
  nickName: string
  createTime: string
  content: string
}

const base = '/app/neighborhoodHelp'

export const listNeighborhoodHelp = (params: PageRequest & {
  neighborhoodId: string | number
  content?: string
  orderByLike?: string
}) => requestPage<HelpRequest>({ url: `${base}/list`, params })
export const likeNeighborhoodHelp = (helpId: string) => request({ url: `${base}/like`, method: 'post', data: { helpId } })
/**
 * A like is sent with the id in the body, but taken back with the id in the address, where `path`
 * escapes it.
 */
export const unlikeNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/like/${id}`, method: 'delete' })
export const uncollectNeighborhoodHelp = (id: string) => request({ url: path`/app/neighborhoodHelp/collect/${id}`, method: 'delete' })
export const cancelHelpByPublisher = (id: string, cancelReason: string) =>
  request({ url: path`/app/neighborhoodHelp/cancelByPublisher/${id}`, method: 'post', data: { cancelReason } })
