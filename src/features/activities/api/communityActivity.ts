import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { getOriginal } from '@/utils/answer'
import type { ActivityTimes } from '../activityState'

export const activityTypes = { theme: 1, volunteer: 2 } as const
export type ActivityType = (typeof activityTypes)[keyof typeof activityTypes]

export interface Activity extends ActivityTimes {
  id: string
  activityName: string
  activityDescription: string
  /** The pictures' addresses, joined by commas. */
  coverImageUrl: string
  carouselImageUrls?: string
  score?: number | string
  locationAddress?: string
  personLimit?: number | string
  registrationCount?: number | string
  /** The description is HTML. */
  activityDetails?: string
}

/** An activity of the property office. */
export interface ActivityRecord extends Activity {
  /** "1": online. Any other value: offline. */
  isOnline: string
  signupId?: string
  /** Extra points for feedback that the property office finds good. */
  featureScore?: number | string
  /** The points that a user loses for not coming. If this is empty, the community's setting is used. */
  absentDeductScore?: number | string | null
  /** These three fields are set only if volunteers earn points by the hour. */
  skillCategoryId?: string
  skillCategoryName?: string
  skillCategoryHourIntegral?: number | string
  userIntegral?: number | string
}

export interface ActivitySignup {
  activityId: string
  realName: string
  phone: string
  /** The number of people who will come, including the user. */
  registrationCount: number
}

export interface ListedSignup extends Pick<Activity, 'id' | 'activityName' | 'score'> {
  activityId: string
  createTime: string
  /** One of `signUpStates`. */
  signUpStatus?: string
}

const base = '/app/communityActivity'

export const signupIdOf = (activity: ActivityRecord) => getOriginal(activity).signupId as string | number | undefined

/** The server may leave out `isOnline`. The activity is then offline. */
const withPlace = <Row extends ActivityRecord>(answer: { rows: Row[], total: number }) =>
  ({ ...answer, rows: answer.rows.map(row => ({ ...row, isOnline: row.isOnline || '0' })) })

export const queryCommunityActivityList = (params: PageRequest & {
  activityType: ActivityType
  communityId: string
  activityName?: string
}) => requestPage<ActivityRecord>({ url: `${base}/queryCommunityActivityList`, params }).then(withPlace)

export const getCommunityActivity = (id: string) => requestRecord<ActivityRecord>({ url: path`/app/communityActivity/${id}` })

export const saveActivitySignup = (data: ActivitySignup) =>
  request({ url: `${base}/saveSignup`, method: 'post', data })

export const queryActivitySignupList = (params: PageRequest & { activityType: ActivityType }) =>
  requestPage<ActivityRecord & ListedSignup>({ url: `${base}/queryCommunityActivitySignupList`, params }).then(withPlace)

/** Users can cancel only while registration is open. */
export const cancelActivitySignup = (signupId: string) => request({ url: `${base}/deleteSignup`, params: { id: signupId } })
