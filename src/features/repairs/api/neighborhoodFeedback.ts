import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { writeBack } from '@/utils/answer'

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

/** Sends a new one, or the whole record back. */
export const saveNeighborhoodFeedback = (data: NeighborhoodFeedback) =>
  request({ url: '/app/neighborhoodFeedback/save', method: 'post', data: writeBack({ ...data, showType }) })
export const listMyNeighborhoodFeedback = (params: PageRequest) =>
  requestPage<NeighborhoodFeedback>({ url: '/app/neighborhoodFeedback/myList', params: { ...params, showType } })
export const getNeighborhoodFeedback = (id: string) =>
  requestRecord<NeighborhoodFeedback>({ url: path`/app/neighborhoodFeedback/${id}` })

export const isHandled = ({ repairProgress }: NeighborhoodFeedback) => ['2', '3'].includes(repairProgress ?? '')
