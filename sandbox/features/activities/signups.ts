/*
 * Provides what both kinds of activities share: sample records with times relative to now, checks
 * of the time windows, and the common calls. `addActivityCalls` keeps the caller's activities and
 * sign-ups by reference, so changes made here and in the caller's own handlers meet in the same
 * records. It registers the list of a user's sign-ups, the detail and `saveSignup`, then returns
 * the helpers for the caller's further calls. Stored activities stay neutral, and `seenBy` adds
 * the user's status to a copy.
 */
import type { Activity, ActivitySignup } from '../../../src/features/activities/api/communityActivity.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { photoOf } from '../../ground/pictures.ts'
import { findOrRefuse, nextId } from '../../ground/records.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import type { User } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { addPoints } from '../points/points.ts'

/** "1" has the activities for all residents, "2" those for volunteers. */
type ActivitiesByType<Kind> = Record<string, Kind[]>

/**
 * One user has at most one sign-up per activity. The inherited `registrationCount` is the size of
 * the party, first as registered and after the check-in as counted on site.
 */
export interface Signup extends ActivitySignup {
  id: string
  userId: string
  /** "1" after the sign-up, "2" after the check-in at the activity. */
  signUpStatus: string
  createTime: string
}

/** The start and end of the sign-up, then the start and end of the activity, in hours from now. */
type Times = [number, number, number, number]

/**
 * Cuts from the first colon on, so 13:42:10 becomes 13:00:00. Times are rounded down, never up.
 */
const toFullHour = (hours: number) => inHours(hours).replace(/:.*/, ':00:00')

/**
 * Moves activities that are 20 or more hours away so that they start at 14:00, and leaves nearer
 * ones alone because they must stay running or about to start. At 09:30, [-48, 20, 24, 28] gets a
 * shift of 14 - 9 = 5 and becomes [-48, 25, 29, 33], which is 14:00 to 18:00 tomorrow after
 * rounding.
 */
function toDaytime([opens, closes, start, end]: Times): Times {
  const shift = Math.abs(start) < 20 ? 0 : 14 - Number(inHours(start).slice(11, 13))
  return [opens, closes + shift, start + shift, end + shift]
}

/**
 * `icons` is a list separated by spaces: the first picture is the cover and all of them form the
 * carousel. The fixed values are defaults that callers override by spreading their own fields
 * afterwards.
 */
export function planActivity(id: string, activityName: string, icons: string, activityDescription: string, times: Times) {
  const [registrationStartTime, registrationEndTime, startTime, endTime] = toDaytime(times).map(toFullHour)
  const pictures = icons.split(' ').map(icon => photoOf(icon))
  return {
    id, activityName, activityDescription, coverImageUrl: pictures[0], carouselImageUrls: pictures.join(','),
    registrationStartTime, registrationEndTime, startTime, endTime,
    score: 20, signUpStatus: '0', locationAddress: '社区活动中心一楼', personLimit: 30, registrationCount: 8,
    activityDetails: `<p>${activityDescription}</p>`,
  } satisfies Activity
}

/**
 * Compares the times as text, which relies on `inHours` giving the same format with the largest
 * unit first. Both ends are exclusive.
 */
export const isRunning = ({ startTime, endTime }: Activity, now = inHours(0)) => now > startTime && now < endTime
export const isSignupOpen = ({ registrationStartTime, registrationEndTime }: Activity, now = inHours(0)) =>
  now > registrationStartTime && now < registrationEndTime

export function addActivityCalls<Kind extends Activity>(
  { world, get, post }: Sandbox, base: string, activities: ActivitiesByType<Kind>, signups: Signup[],
  moreFields: (activity: Kind, signup?: Signup) => Partial<Kind> = () => ({}),
) {
  // Without a user the comparison is with undefined, which matches no sign-up.
  const signupOf = (user: User | undefined, activityId: string) =>
    signups.find(signup => signup.userId === user?.userId && signup.activityId === activityId)

  // Returns a copy, because the stored activity is shared by all users and must not take on one
  // user's status.
  function seenBy(user: User | undefined, activity: Kind): Kind {
    const signup = signupOf(user, activity.id)
    return { ...activity, signUpStatus: signup?.signUpStatus ?? '0', ...moreFields(activity, signup) }
  }

  // Searches all types at once, so ids must be unique across them, as with t1 and v1.
  const findActivity = (id: unknown) => findOrRefuse(Object.values(activities).flat(), id, '活动不存在')

  // Community 101 gets up to 100 activities, 102 just the first, and any other id none. An unknown
  // type gives an empty list.
  const listIn = (communityId: string, type: string) => activities[type]?.slice(0, { 101: 100, 102: 1 }[communityId] ?? 0) ?? []

  get(`${base}/queryCommunityActivitySignupList`, ({ query, user }) => {
    const { activityType, neighborhoodId } = query
    const list = neighborhoodId ? listIn(neighborhoodId, activityType) : activities[activityType] ?? []
    const userSignups = signups.filter(({ userId, activityId }) => userId === user.userId && list.some(({ id }) => id === activityId))
    // The order matters: `seenBy` brings the activity's id, which the sign-up's own id then
    // replaces.
    return pageOf(userSignups.map(({ id, activityId, createTime }) => ({
      ...seenBy(user, findActivity(activityId)), id, activityId, createTime,
    })), query)
  })

  get(`${base}/:id`, ({ params, visitor }) => seenBy(visitor, findActivity(params.id)))

  post(`${base}/saveSignup`, ({ user, body }: Call) => {
    const activity = findActivity(body.activityId)
    const count = Number(body.registrationCount)
    const taken = Number(activity.registrationCount)
    if (!isSignupOpen(activity)) throw new Refusal('不在报名时间内')
    if (signupOf(user, activity.id)) throw new Refusal('您已报名该活动')
    if (!body.realName || !isMobilePhone(body.phone) || !Number.isInteger(count) || count < 1) throw new Refusal('报名信息不正确')
    // With a limit of 30 and 8 places taken, a party of 22 still fits and one of 23 is refused.
    if (taken + count > Number(activity.personLimit)) throw new Refusal('报名人数已满')
    activity.registrationCount = taken + count
    signups.unshift({
      id: nextId(signups), userId: user.userId, activityId: activity.id,
      realName: body.realName, phone: body.phone, registrationCount: count, signUpStatus: '1', createTime: inHours(0),
    })
  })

  // Doesn't check whether the points were already paid, so callers must refuse status "2" first.
  // `activity` must be the stored object, since a copy would fail `includes` and count as type 1.
  function reward(userId: string, activity: Kind) {
    const [kind, category] = activities[2].includes(activity) ? ['志愿服务', 'volunteer'] as const : ['主题活动', 'daily'] as const
    addPoints(world, { userId }, Number(activity.score), `${kind}：${activity.activityName}`, category)
  }

  return { findActivity, seenBy, signupOf, listIn, reward }
}
