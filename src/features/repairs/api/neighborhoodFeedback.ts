import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** What a resident thinks should change in a neighbourhood, and what came of it. */
export interface NeighborhoodFeedback {
  id?: string
  neighborhoodId: string
  communityName: string
  /** A value of the dictionary "neighborhood_feedback_type". */
  feedbackType: string
  feedbackTypeName?: string
  description: string
  /** Pictures: the ids of their files joined by commas, and their addresses. */
  mediaFile: string
  mediaFileUrl?: string
  phone: string
  createTime?: string
  /** "0" new, "2" handled, "3" answered. Only the service moves it. */
  repairProgress?: string
  repairFeedback?: string
  /** "1" once a worker has handled it. */
  isComplete?: string
}

const showType = '2'

export const listMyNeighborhoodFeedback = (params: PageRequest) =>
  requestPage<NeighborhoodFeedback>({ url: '/app/neighborhoodFeedback/myList', params: { ...params, showType } })
export const getNeighborhoodFeedback = (id: string) =>
  requestRecord<NeighborhoodFeedback>({ url: path`/app/neighborhoodFeedback/${id}` })
/** Sends a new one, or what changes in one with an id. */
export const saveNeighborhoodFeedback = (data: Partial<NeighborhoodFeedback>) =>
  request({ url: '/app/neighborhoodFeedback/save', method: 'post', data: { ...data, showType }, latest: getNeighborhoodFeedback })

export const isHandled = ({ repairProgress }: NeighborhoodFeedback) => ['2', '3'].includes(repairProgress ?? '')
