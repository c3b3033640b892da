/** When an activity can be joined, when it takes place, and whether the user has joined. */
import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'

export interface ActivityTimes {
  registrationStartTime: string
  registrationEndTime: string
  startTime: string
  endTime: string
  /** "0" not signed up, "1" signed up, "2" signed in. */
  signUpStatus: string
  /** How many may come, if there is a limit, and how many have signed up. */
  personLimit?: number | string
  registrationCount?: number | string
}

interface ActivityState {
  text: string
  color: string
  /** What the user can do now. */
  offer?: '去报名' | '去签到'
}

/** A time that is missing or unreadable counts as neither past nor coming. */
const toMoment = (time?: string | null) => dayjs(time || null).valueOf()

const isFull = ({ personLimit, registrationCount }: ActivityTimes) =>
  Number(personLimit) > 0 && Number(registrationCount) >= Number(personLimit)

/** Returns an activity's state at this time. */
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

/** The user's next steps, or what they have done already. Signing in comes first. */
export function activitySteps(activity: ActivityTimes, now = currentTime()) {
  const isBetween = (start: string, end: string) => now > toMoment(start) && now < toMoment(end)
  const { registrationStartTime, registrationEndTime, startTime, endTime, signUpStatus } = activity
  return [
    isBetween(startTime, endTime) && onSite[signUpStatus],
    isBetween(registrationStartTime, registrationEndTime) && before[signUpStatus],
  ].filter(step => !!step)
}
