/** What a community does together, who signed up for it, and who came. */
import type { ActivityRecord } from '../../src/api/communityActivity.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../http.ts'
import { perWorld, type User } from '../world.ts'
import { inHours } from './community.ts'
import { dictionariesOf } from './dictionaries.ts'

/** Registration opens, registration ends, the activity starts and ends: hours from now. */
type Times = [number, number, number, number]

/**
 * Turns the four hour offsets into times and fills in defaults that `more` can replace. With [-48,
 * 20, 24, 28], registration opened two days ago and closes in 20 hours, and the activity runs from
 * 24 to 28 hours from now.
 */
const activity = (id: string, activityName: string, icon: string, activityDescription: string, times: Times, more: Partial<ActivityRecord> = {}): ActivityRecord => {
  const [registrationStartTime, registrationEndTime, startTime, endTime] = times.map(inHours)
  return {
    id, activityName, activityDescription, coverImageUrl: `/cdn/photo/${icon}.jpg?size=640x400`, registrationStartTime, registrationEndTime, startTime, endTime,
    score: 20, isOnline: '0', signUpStatus: '0', locationAddress: '社区活动中心一楼', personLimit: 30, registrationCount: 8,
    activityDetails: `<p>${activityDescription}</p><p>请提前十分钟到场，向工作人员出示签到码。</p>`, ...more,
  }
}

/**
 * The keys are the values of `activityType`. Ids must be unique across both lists, because `find`
 * searches them together.
 */
const activitiesOf = perWorld(() => ({
  1: [
    activity('t1', '冬至包饺子，邻里一家亲', 'dumpling', '带上围裙，和面擀皮包饺子，热气腾腾过冬至。', [-48, 20, 24, 28]),
    activity('t2', '社区读书会：慢下来的一小时', 'open-book', '每人带一本正在读的书，分享一段话。', [-24, 70, 72, 74], { score: 10 }),
    activity('t3', '家庭急救知识讲座', 'adhesive-bandage', '社区医生教你心肺复苏和异物梗阻急救。', [-24, 90, 96, 98], { isOnline: '1' }),
  ],
  2: [
    activity('v1', '楼道清洁小队招募', 'broom', '周末两小时，让楼道亮起来。', [-24, 30, 48, 50], {
      skillCategoryId: '11', skillCategoryName: '保洁', skillCategoryHourIntegral: 15, personLimit: 12, locationAddress: '3 幢一单元大厅',
    }),
    activity('v2', '陪伴独居老人聊天', 'older-person', '每周三下午，听老人讲讲过去的故事。', [-72, -24, -1, 2], { score: 30 }),
    activity('v3', '垃圾分类引导员', 'recycling-symbol', '早高峰一小时，引导邻居正确投放。', [-96, -72, -48, -46], { locationAddress: '南门分类投放点' }),
  ],
}))

/**
 * One user's registration for one activity. `signUpStatus` is '1' after signing up and '2' after
 * the check-in; a user without a signup sees '0'.
 */
interface Signup {
  id: string
  userId: string
  activityId: string
  realName: string
  phone: string
  registrationCount: number
  signUpStatus: string
  createTime: string
}

/** The latest one first. */
const signupsOf = perWorld((): Signup[] => {
  // The seeded times lie inside each activity's registration period: v2 took signups from 72 to 24
  // hours ago, and this one came 50 hours ago.
  const own = { userId: '1', realName: '王晓梅', phone: '13800000001', registrationCount: 1 }
  return [
    { ...own, id: '1', activityId: 'v2', signUpStatus: '1', createTime: inHours(-50) },
    { ...own, id: '2', activityId: 'v3', signUpStatus: '2', createTime: inHours(-90) },
  ]
})

export function communityActivities({ world, get, post }: Sandbox) {
  const activities = activitiesOf(world)
  const signups = signupsOf(world)
  const base = '/app/communityActivity'
  // Adds to the dictionaries shared by the whole world; an existing `integral_config` would be
  // replaced as a whole.
  Object.assign(dictionariesOf(world), { integral_config: { 2: 'absent_deduction_score' } })

  // Anything other than '1', even a missing type, selects the second list.
  const listOf = (type: string) => type === '1' ? activities[1] : activities[2]
  const signupOf = (user: User | undefined, activityId: string) =>
    signups.find(signup => signup.userId === user?.userId && signup.activityId === activityId)

  // Returns a copy with the viewer's own signup status, so the stored activity stays the same for
  // everyone. Without a user no signup matches, and the status is '0'.
  function seenBy(user: User | undefined, activity: ActivityRecord): ActivityRecord {
    const signup = signupOf(user, activity.id)
    // Points are shown only after the check-in, and only for the second list. `includes` compares
    // by identity, so callers must pass the stored activity and not a copy.
    const credited = signup?.signUpStatus === '2' && activities[2].includes(activity)
    return { ...activity, signUpStatus: signup?.signUpStatus ?? '0', signupId: signup?.id, userIntegral: credited ? activity.score : undefined }
  }

  function find(id: string) {
    const found = [...activities[1], ...activities[2]].find(activity => activity.id === id)
    if (!found) throw new Refusal('活动不存在')
    return found
  }

  get(`${base}/queryCommunityActivityList`, ({ query, visitor }) => {
    const list = listOf(query.activityType).filter(({ activityName }) => activityName.includes(query.activityName ?? ''))
    // Quiet communities have less going on.
    const held = query.communityId === '101' ? list : list.slice(0, query.communityId === '102' ? 1 : 0)
    return pageOf(held.map(activity => seenBy(visitor, activity)), query)
  })

  get(`${base}/queryCommunityActivitySignupList`, ({ query, user }) => {
    const list = listOf(query.activityType)
    const own = signups.filter(({ userId, activityId }) => userId === user.userId && list.some(({ id }) => id === activityId))
    // The spread brings in the activity's id, so the signup's `id` must come after it. The
    // activity's own id stays available as `activityId`.
    return pageOf(own.map(({ id, activityId, createTime }) => ({ ...seenBy(user, find(activityId)), id, activityId, createTime })), query)
  })

  get(`${base}/:id`, ({ params, visitor }) => seenBy(visitor, find(params.id)))

  // All checks run before the first change, so a refused signup leaves both the count and the list
  // as they were.
  post(`${base}/saveSignup`, ({ user, body }: Call) => {
    const activity = find(String(body.activityId))
    const count = Number(body.registrationCount)
    const taken = Number(activity.registrationCount)
    const now = inHours(0)
    // Comparing texts works because `inHours` writes them all in one time zone, with a fixed width
    // and the largest unit first.
    if (now < activity.registrationStartTime || now > activity.registrationEndTime) throw new Refusal('不在报名时间内')
    if (signupOf(user, activity.id)) throw new Refusal('您已报名该活动')
    // A missing or unreadable count becomes NaN or fails `isInteger`, so it is refused here and
    // can't reach the sum below.
    if (!body.realName || !/^1[3-9]\d{9}$/.test(body.phone) || !Number.isInteger(count) || count < 1) throw new Refusal('报名信息不正确')
    // One signup can stand for several people. With a limit of 30 and 8 taken, 22 more still fit
    // and 23 are refused.
    if (taken + count > Number(activity.personLimit)) throw new Refusal('报名人数已满')
    activity.registrationCount = taken + count
    // Goes to the front to keep the latest first. Signups are never removed here, so the length
    // gives a new id: after the two seeded ones comes '3'.
    signups.unshift({
      id: String(signups.length + 1), userId: user.userId, activityId: activity.id, realName: body.realName, phone: body.phone,
      registrationCount: count, signUpStatus: '1', createTime: now,
    })
  })

  post(`${base}/scanSignUp`, ({ user, body }) => {
    if (user.role !== 'property') throw new Refusal('只有物业工作人员可以签到')
    const signup = signups.find(({ id }) => id === String(body.signupId))
    if (!signup) throw new Refusal('报名不存在')
    // Stops a second scan from overwriting the number of people recorded at the first.
    if (signup.signUpStatus === '2') throw new Refusal('该报名已签到')
    // Replaces the number signed up with the number who came. The activity's own count of taken
    // places doesn't change.
    Object.assign(signup, { signUpStatus: '2', registrationCount: Number(body.signUpCount) })
  })
}
