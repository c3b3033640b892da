/** The daily check-in, which earns points. "Sign-in" in these names doesn't mean the sign-in to the account. */
import { path, request, requestData, requestPage } from '@/api/request'

export interface SignInActivity {
  /** The points for one day, without a bonus. */
  score: number
  /** The points for checking in today, with the bonus. */
  todayScore: number
  /** The number of days in a row on which the user has checked in. */
  consecutiveDays: number
  /** The number of the day in the current bonus cycle. The first day is 1. */
  gradientConsecutiveDays?: number
  bonusRewards?: { day: number, score: number }[]
  /** The most points that a user can earn in a month by checking in. */
  monthMaxIntegral: number
}

const base = '/app/integerSignActivity'

export const listSignInActivity = (params: { communityId: string }) =>
  requestPage<{ id: string }>({ url: `${base}/list`, params })

export const getSignInActivity = (id: string) =>
  requestData<SignInActivity>({ url: path`/app/integerSignActivity/${id}` })

/** Lists the days of a month ("YYYY-MM") on which the user checked in. */
export const listSignInRecords = (params: { communityId: string, yearMonth: string }) =>
  requestPage<{ signDate: string }>({ url: `${base}/signRecords`, params })

export const submitSignIn = (data: { activityId: string }) => request({ url: `${base}/sign`, method: 'post', data })
