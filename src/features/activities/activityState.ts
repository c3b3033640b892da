/** The state of an activity, and the steps that the user can take: signing up, and signing in at the place. */
import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

export interface ActivityTimes {
  registrationStartTime: string
  registrationEndTime: string
  startTime: string
  endTime: string
  /** "0" not signed up, "1" signed up, "2" signed in. */
  signUpStatus: string
  /** The greatest number of participants, if there is a limit, and the number who have signed up. */
  personLimit?: number | string
  registrationCount?: number | string
}

interface ActivityState {
  text: string
  color: string
  /** The step that the user can take now. */
  offer?: '去报名' | '去签到'
}

/** A missing or unreadable time becomes NaN, so each comparison with it is false. */
const toMoment = (time?: string | null) => dayjs(time || null).valueOf()

const isFull = ({ personLimit, registrationCount }: ActivityTimes) =>
  Number(personLimit) > 0 && Number(registrationCount) >= Number(personLimit)

/** Returns the activity's state. Before its registration starts, it has none. */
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

export type ActivityStep = 'signUp' | 'signedUp' | 'signIn' | 'signedIn'

const onSite: Record<string, ActivityStep> = { 1: 'signIn', 2: 'signedIn' }
const before: Record<string, ActivityStep> = { 0: 'signUp', 1: 'signedUp' }

/** Returns the steps that are possible now or already done. Signing in comes before signing up. */
export function activitySteps(activity: ActivityTimes, now = currentTime()) {
  const isBetween = (start: string, end: string) => now > toMoment(start) && now < toMoment(end)
  const { registrationStartTime, registrationEndTime, startTime, endTime, signUpStatus } = activity
  return [
    isBetween(startTime, endTime) && onSite[signUpStatus],
    isBetween(registrationStartTime, registrationEndTime) && before[signUpStatus],
  ].filter(step => !!step)
}
