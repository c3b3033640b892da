import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

export interface ActivityTimes {
  registrationStartTime: string
  registrationEndTime: string
  startTime: string
  endTime: string
  /** "0": the user hasn't signed up. "1": they have signed up. "2": they have checked in at the activity. */
  signUpStatus: string
  /** Without a limit, the field is 0 or missing. */
  personLimit?: number | string
  registrationCount?: number | string
}

interface ActivityState {
  text: string
  color: string
  offer?: '去报名' | '去签到'
}

/** A missing or unreadable time becomes NaN, so each comparison with it is false. */
const toMoment = (time?: string | null) => dayjs(time || null).valueOf()

const isFull = ({ personLimit, registrationCount }: ActivityTimes) =>
  Number(personLimit) > 0 && Number(registrationCount) >= Number(personLimit)

/** Returns undefined before registration starts. */
export function activityState(activity: ActivityTimes, now = currentTime()): ActivityState | undefined {
  const signUp = activity.signUpStatus
  if (now > toMoment(activity.endTime)) return { text: '活动结束', color: 'red' }
  if (now > toMoment(activity.startTime)) return { text: '活动中', color: 'green', offer: signUp === '1' ? '去签到' : undefined }
  if (now > toMoment(activity.registrationEndTime)) return { text: '报名结束', color: 'orange' }
  if (now > toMoment(activity.registrationStartTime)) {
    if (signUp === '0' && isFull(activity)) return { text: '已报满', color: 'orange' }
    return { text: '报名中', color: 'blue', offer: signUp === '0' ? '去报名' : undefined }
  }
}

/** Here "sign in" means checking in at the place of the activity, not signing in to the account. */
export type ActivityStep = 'signUp' | 'full' | 'signedUp' | 'signIn' | 'signedIn'

const activityStep: Record<string, ActivityStep> = { 1: 'signIn', 2: 'signedIn' }
const registrationStep: Record<string, ActivityStep> = { 0: 'signUp', 1: 'signedUp' }

/** Returns the steps whose time is now, even if they are done. */
export function activitySteps(activity: ActivityTimes, now = currentTime()) {
  const isBetween = (start: string, end: string) => now > toMoment(start) && now < toMoment(end)
  const { registrationStartTime, registrationEndTime, startTime, endTime, signUpStatus } = activity
  const registration = signUpStatus === '0' && isFull(activity) ? 'full' : registrationStep[signUpStatus]
  return [
    isBetween(startTime, endTime) && activityStep[signUpStatus],
    isBetween(registrationStartTime, registrationEndTime) && registration,
  ].filter(step => !!step)
}
