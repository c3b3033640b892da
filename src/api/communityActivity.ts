/*
 * Lists community activities and the user's sign-ups, and sends sign-ups and sign-ins. Both lists
 * return the same record as the single activity, so a page can show them alike and read the user's
 * state from `signUpStatus`.
 */
import type { PageRequest } from '@/composables/usePagedRows'
import { path, request, requestData, requestPage } from './request'

/**
 * `as const` keeps the literal numbers, so `ActivityType` allows just 1 and 2, and a list call
 * with another number doesn't compile.
 */
export const activityTypes = { theme: 1, volunteer: 2 } as const
type ActivityType = (typeof activityTypes)[keyof typeof activityTypes]

export interface ActivityRecord {
  id: string
  activityName: string
  activityDescription: string
  coverImageUrl: string
  registrationStartTime: string
  registrationEndTime: string
  startTime: string
  endTime: string
  /** Points for taking part. */
  score?: number | string
  /** "1" online, else offline. */
  isOnline: string
  /** "0" not signed up, "1" signed up, "2" signed in. */
  signUpStatus: string
}

const base = '/app/communityActivity'

export const queryCommunityActivityList = (params: PageRequest & {
  activityType: ActivityType
  communityId: string | number
  activityName?: string
}) => requestPage<ActivityRecord>({ url: `${base}/queryCommunityActivityList`, params })

export const getCommunityActivity = (id: string) => requestData<ActivityRecord>({ url: path`/app/communityActivity/${id}` })

/**
 * Only `activityId` is required by the type. Other fields go to the server as they are, and the
 * compiler doesn't check their names, here and in `updateActivitySignup`.
 */
export const saveActivitySignup = (data: { activityId: string, [field: string]: unknown }) =>
  request({ url: `${base}/saveSignup`, method: 'post', data })
export const updateActivitySignup = (data: { activityId: string, [field: string]: unknown }) =>
  request({ url: `${base}/updateSignup`, method: 'post', data })

export const queryActivitySignupList = (params: PageRequest & { activityType: ActivityType }) =>
  requestPage<ActivityRecord>({ url: `${base}/queryCommunityActivitySignupList`, params })

/** Signs a participant in, who brought so many people. */
export const scanSignUp = (data: { signupId?: string | number, signUpCount: number }) =>
  request({ url: `${base}/scanSignUp`, method: 'post', data })
