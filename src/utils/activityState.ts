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
