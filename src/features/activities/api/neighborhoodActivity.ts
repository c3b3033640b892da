import { path, request, requestPage, requestRecord, type PageRequest } from '@/api/request'
import type { Activity, ActivitySignup, ActivityType, ListedSignup } from './communityActivity'

/** What neighbours do together, at a place where they sign in by themselves. */
export interface NeighborhoodActivity extends Activity {
  longitude?: number | string
  latitude?: number | string
  /** How far from there somebody may sign in, in metres. */
  signInRange?: number | string
}

interface SignInOnSpot {
  activityId: string
  signUpLongitude: number
  signUpLatitude: number
  /** Pictures: the ids of their files joined by commas. */
  signUpPhoto: string
  /** The user and those who came along. */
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
/** Signs the user in. */
export const updateNeighborhoodActivitySignup = (data: SignInOnSpot) => request({ url: `${url}/updateSignup`, method: 'post', data })
export const queryNeighborhoodActivitySignupList = (params: ActivityQuery) =>
  requestPage<ListedSignup>({ url: `${url}/queryCommunityActivitySignupList`, params })
