import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

/** Only the server changes the state. */
export const neighborhoodFeedbackStates = { new: '0', finished: '2', answered: '3' }

export interface NeighborhoodFeedback {
  id?: string
  neighborhoodId: string
  communityName: string
  /** A value of the dictionary "neighborhood_feedback_type". */
  feedbackType: string
  feedbackTypeName?: string
  description: string
  /** The ids of the pictures' files, joined by commas. */
  mediaFile: string
  /** The addresses of the pictures, joined by commas. */
  mediaFileUrl?: string
  phone: string
  createTime?: string
  /** One of `neighborhoodFeedbackStates`. */
  repairProgress?: string
  repairFeedback?: string
  /** "1" once a worker has handled the feedback. */
  isComplete?: string
}

/** The server expects this value when feedback is listed or saved. */
const showType = '2'

export const listMyNeighborhoodFeedback = (params: PageRequest) =>
  requestPage<NeighborhoodFeedback>({ url: '/app/neighborhoodFeedback/myList', params: { ...params, showType } })
export const getNeighborhoodFeedback = (id: string) =>
  requestRecord<NeighborhoodFeedback>({ url: path`/app/neighborhoodFeedback/${id}` })
export const saveNeighborhoodFeedback = (data: Partial<NeighborhoodFeedback>) =>
  request({ url: '/app/neighborhoodFeedback/save', method: 'post', data: { ...data, showType }, latest: getNeighborhoodFeedback })

const { finished, answered } = neighborhoodFeedbackStates
export const isHandled = ({ repairProgress }: NeighborhoodFeedback) => [finished, answered].includes(repairProgress ?? '')
