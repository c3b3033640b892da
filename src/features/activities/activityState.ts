import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

export const signUpStates = { notSignedUp: '0', signedUp: '1', checkedIn: '2' }

export interface ActivityTimes {
  registrationStartTime: string
  registrationEndTime: string
  startTime: string
  endTime: string
  /** One of `signUpStates`. */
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

export const isFull = ({ personLimit, registrationCount }: ActivityTimes) =>
  Number(personLimit) > 0 && Number(registrationCount) >= Number(personLimit)

/** Returns undefined before registration starts. */
export function activityState(activity: ActivityTimes, now = currentTime()): ActivityState | undefined {
  const isNotSignedUp = activity.signUpStatus === signUpStates.notSignedUp
  if (now > toMoment(activity.endTime)) return { text: '活动结束', color: 'red' }
  if (now > toMoment(activity.startTime)) {
    return { text: '活动中', color: 'green', offer: activity.signUpStatus === signUpStates.signedUp ? '去签到' : undefined }
  }
  if (now > toMoment(activity.registrationEndTime)) return { text: '报名结束', color: 'orange' }
  if (now > toMoment(activity.registrationStartTime)) {
    if (isNotSignedUp && isFull(activity)) return { text: '名额已满', color: 'orange' }
    return { text: '报名中', color: 'blue', offer: isNotSignedUp ? '去报名' : undefined }
  }
}

/** Here "sign in" means checking in at the place of the activity, not signing in to the account. */
export type ActivityStep = 'signUp' | 'full' | 'signedUp' | 'signIn' | 'signedIn'

const activityStep: Record<string, ActivityStep> = { [signUpStates.signedUp]: 'signIn', [signUpStates.checkedIn]: 'signedIn' }
const registrationStep: Record<string, ActivityStep> = { [signUpStates.notSignedUp]: 'signUp', [signUpStates.signedUp]: 'signedUp' }

/** Returns the steps whose time is now, even if they are done. */
export function activitySteps(activity: ActivityTimes, now = currentTime()) {
  const isBetween = (start: string, end: string) => now > toMoment(start) && now < toMoment(end)
  const { registrationStartTime, registrationEndTime, startTime, endTime, signUpStatus } = activity
  const registration = signUpStatus === signUpStates.notSignedUp && isFull(activity) ? 'full' : registrationStep[signUpStatus]
  return [
    isBetween(startTime, endTime) && activityStep[signUpStatus],
    isBetween(registrationStartTime, registrationEndTime) && registration,
  ].filter(step => !!step)
}
