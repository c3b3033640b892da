/** "Sign-in" means the daily check-in here, not the sign-in to the account. */
import { path, request, requestData, requestPage } from '@/api/request'

export interface SignInActivity {
  /** Without the bonus. */
  score: number
  /** With the bonus. */
  todayScore: number
  consecutiveDays: number
  /** The number of the day in the current bonus cycle. The first day is 1. */
  gradientConsecutiveDays?: number
  bonusRewards?: { day: number, score: number }[]
  monthMaxIntegral: number
}

const base = '/app/integerSignActivity'

export const listSignInActivity = (params: { communityId: string }) =>
  requestPage<{ id: string }>({ url: `${base}/list`, params })

export const getSignInActivity = (id: string) =>
  requestData<SignInActivity>({ url: path`/app/integerSignActivity/${id}` })

/** `yearMonth` has the form "YYYY-MM". */
export const listSignInRecords = (params: { communityId: string, yearMonth: string }) =>
  requestPage<{ signDate: string }>({ url: `${base}/signRecords`, params })

export const submitSignIn = (data: { activityId: string }) => request({ url: `${base}/sign`, method: 'post', data })
