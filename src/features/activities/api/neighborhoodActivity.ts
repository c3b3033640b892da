import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import type { Activity, ActivitySignup, ActivityType, ListedSignup } from './communityActivity'

export interface NeighborhoodActivity extends Activity {
  longitude?: number | string
  latitude?: number | string
  /** The greatest distance for checking in, in metres. */
  signInRange?: number | string
}

interface CheckIn {
  activityId: string
  signUpLongitude: number
  signUpLatitude: number
  /** The ids of the pictures' files, joined by commas. */
  signUpPhoto: string
  /** The number of people who have come, including the user. */
  signUpCount: number
}

interface ActivityQuery extends PageRequest {
  activityType: ActivityType
  /** A community's id. */
  neighborhoodId?: string
}

const url = '/app/neighborhoodActivity'

export const queryNeighborhoodActivityList = (params: ActivityQuery) =>
  requestPage<NeighborhoodActivity>({ url: `${url}/queryNeighborhoodActivityList`, params })
export const getNeighborhoodActivity = (id: string) =>
  requestRecord<NeighborhoodActivity>({ url: path`/app/neighborhoodActivity/${id}` })
export const saveNeighborhoodActivitySignup = (data: ActivitySignup) => request({ url: `${url}/saveSignup`, method: 'post', data })
/** Checks the user in at the activity. */
export const updateNeighborhoodActivitySignup = (data: CheckIn) => request({ url: `${url}/updateSignup`, method: 'post', data })
export const queryNeighborhoodActivitySignupList = (params: ActivityQuery) =>
  requestPage<ListedSignup>({ url: `${url}/queryCommunityActivitySignupList`, params })
