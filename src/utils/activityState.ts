import type { ActivityRecord } from '@/api/communityActivity'

interface ActivityState {
  text: string
  color: string
  canSignUp?: boolean
  canRegister?: boolean
}

/** A time that is missing or unreadable counts as neither past nor coming. */
const isPast = (time: string | undefined, now: number) => now > new Date((time ?? '').replaceAll('-', '/')).getTime()

/** Where an activity stands now, and what the user can do about it. */
export function activityState(activity: ActivityRecord, now = Date.now()): ActivityState | undefined {
  const signUp = String(activity.signUpStatus)
  if (isPast(activity.endTime, now)) return { text: '活动结束', color: 'red' }
  if (isPast(activity.startTime, now)) return { text: '活动中', color: 'green', canRegister: signUp === '1' }
  if (isPast(activity.registrationEndTime, now)) return { text: '报名结束', color: 'orange' }
  if (isPast(activity.registrationStartTime, now)) return { text: '报名中', color: 'blue', canSignUp: signUp === '0' }
}

const isBetween = (start: string, end: string, now: number) =>
  isPast(start, now) && new Date((end ?? '').replaceAll('-', '/')).getTime() > now

/** What an activity's own page offers the user, or says that they have done. */
export function activityAction(activity: ActivityRecord, now = Date.now()) {
  const signUp = String(activity.signUpStatus)
  if (isBetween(activity.startTime, activity.endTime, now)) {
    if (signUp === '2') return 'signedIn'
    if (signUp === '1') return 'signIn'
  }
  if (isBetween(activity.registrationStartTime, activity.registrationEndTime, now)) {
    if (signUp === '1') return 'signedUp'
    if (signUp === '0') return 'signUp'
  }
}
