import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'

interface FeedbackDraft {
  activityId: string
  content: string
  /** The ids of the pictures' files, joined by commas. */
  mediaFile: string
}

export interface ActivityFeedback {
  id: string
  activityId: string
  activityName: string
  locationAddress?: string
  startTime?: string
  createTime?: string
  content: string
  /** The pictures' addresses, joined by commas. */
  mediaFileUrls?: string
  /** "1" if the property office has marked the feedback as good. */
  isFeature?: string
  featureScore?: number | string
  signupRewardScore?: number | string
}

const url = '/app/activityFeedback'

export const listMyActivityFeedback = (params: PageRequest & { activityId?: string }) =>
  requestPage<ActivityFeedback>({ url: `${url}/myFeedback`, params })
export const getActivityFeedback = (id: string) => requestRecord<ActivityFeedback>({ url: path`/app/activityFeedback/${id}` })
export const submitActivityFeedback = (data: FeedbackDraft) => request({ url: `${url}/submit`, method: 'post', data })
