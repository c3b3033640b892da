import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { asItCame } from '@/utils/answer'
import type { ActivityTimes } from '../activityState'

export const activityTypes = { theme: 1, volunteer: 2 } as const
export type ActivityType = (typeof activityTypes)[keyof typeof activityTypes]

/** What all activities have in common, of the property as of the neighbourhood. */
export interface Activity extends ActivityTimes {
  id: string
  activityName: string
  activityDescription: string
  /** Joined by commas, as the others are. */
  coverImageUrl: string
  carouselImageUrls?: string
  /** Points for taking part. */
  score?: number | string
  locationAddress?: string
  personLimit?: number | string
  registrationCount?: number | string
  /** HTML. */
  activityDetails?: string
}

export interface ActivityRecord extends Activity {
  /** "1" online, else offline. */
  isOnline: string
  /** The user's own sign-up, if there is one. */
  signupId?: string
  /** Further points for a feedback that the property finds good. */
  featureScore?: number | string
  /** What staying away without a word costs; the community's usual points when it is empty. */
  absentDeductScore?: number | string | null
  /** Set when a volunteer earns by the hour. */
  skillCategoryId?: string
  skillCategoryName?: string
  skillCategoryHourIntegral?: number | string
  /** Points that the user has got for this service. */
  userIntegral?: number | string
}

export interface ActivitySignup {
  activityId: string
  realName: string
  phone: string
  /** The user and those who come along. */
  registrationCount: number
}

/** A sign-up as the user finds it again. */
export interface ListedSignup extends Pick<Activity, 'id' | 'activityName' | 'score'> {
  activityId: string
  createTime: string
  /** "2" once the user was there. */
  signUpStatus?: string
}

const base = '/app/communityActivity'

/** The number of the user's sign-up as the service writes it, for the code by which staff sign them in. */
export const signupIdOf = (activity: ActivityRecord) => asItCame(activity).signupId as string | number | undefined

export const queryCommunityActivityList = (params: PageRequest & {
  activityType: ActivityType
  communityId: string
  activityName?: string
}) => requestPage<ActivityRecord>({ url: `${base}/queryCommunityActivityList`, params })

export const getCommunityActivity = (id: string) => requestRecord<ActivityRecord>({ url: path`/app/communityActivity/${id}` })

export const saveActivitySignup = (data: ActivitySignup) =>
  request({ url: `${base}/saveSignup`, method: 'post', data })

export const queryActivitySignupList = (params: PageRequest & { activityType: ActivityType }) =>
  requestPage<ActivityRecord & ListedSignup>({ url: `${base}/queryCommunityActivitySignupList`, params })

/** For as long as registration is open. */
export const cancelActivitySignup = (id: string) => request({ url: `${base}/deleteSignup`, params: { id } })
