/*
 * Holds the sample community activities and sign-ups of a world and answers the calls under
 * `/app/communityActivity`. The shared calls come from `addActivityCalls`, which works on the same
 * two collections as the handlers here, so a cancellation or a scan shows up in the next list or
 * detail. This module adds the list with a name filter, the cancellation and the check-in by
 * property staff. A sign-up goes from status "1" to "2" once, and that step pays the points and
 * sends a message.
 */
import type { ActivityRecord } from '../../../src/features/activities/api/communityActivity.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { sendMessage } from '../../ground/messages.ts'
import { isSignupOpen, isRunning, planActivity, addActivityCalls, type Signup } from './signups.ts'

/**
 * Later spreads win: the defaults of `planActivity` come first, then `isOnline` '0', then `more`.
 * So t2 gets a `personLimit` of 60 instead of 30 but keeps the default score of 20.
 */
const activity = (...[plan, more = {}]: [Parameters<typeof planActivity>, Partial<ActivityRecord>?]): ActivityRecord =>
  ({ ...planActivity(...plan), isOnline: '0', ...more })

/** Type 1 is for all residents, type 2 for volunteers. For lists such as [-48, 20, 24, 28], see `Times` in signups.ts. */
export const activitiesOf = perWorld(() => ({
  1: [
    activity(['t1', '冬至包饺子，邻里一家亲', 'bowl-steam cooking-pot fork-knife', '带上围裙，和面擀皮包饺子，热气腾腾过冬至。', [-48, 20, 24, 28]], {
      featureScore: 10,
      activityDetails: '<p>面粉、馅料和热汤都已备好，带上家人和围裙就行。</p><ol><li>14:00 和面、擀皮</li><li>15:00 包饺子比赛</li><li>16:00 一起吃饺子</li></ol>'
        + '<p>孩子请由家长陪同。</p>',
    }),
    activity(['t2', '旧物交换市集', 'handbag lego-smiley books', '把闲置带来，换一件喜欢的回家。', [-96, -4, -2, 4]], {
      featureScore: 10, locationAddress: '中心花园', personLimit: 60, registrationCount: 41,
    }),
    activity(['t3', '家庭急救知识讲座', 'bandaids stethoscope', '社区医生教你心肺复苏和异物梗阻急救。', [-24, 90, 96, 98]], {
      isOnline: '1', locationAddress: '线上直播间', absentDeductScore: 0,
    }),
    activity(['t4', '社区读书会：慢下来的一小时', 'book-open coffee', '每人带一本正在读的书，分享一段话。', [-24, 70, 72, 74]], { score: 10 }),
    activity(['t5', '亲子陶艺下午', 'coffee palette', '和孩子一起捏一只杯子，烧好后送到家。', [-240, -120, -72, -69]], { featureScore: 15, registrationCount: 24 }),
    activity(['t6', '秋日江边健步走', 'sneaker leaf', '沿江五公里，边走边聊。', [-960, -792, -768, -765]], { featureScore: 10, registrationCount: 28 }),
  ],
  2: [
    activity(['v1', '楼道清洁小队招募', 'broom', '周末两小时，让楼道亮起来。', [-24, 30, 48, 50]], {
      skillCategoryId: '11', skillCategoryName: '保洁', skillCategoryHourIntegral: 15, personLimit: 12, locationAddress: '3 幢一单元大厅',
      absentDeductScore: 0,
    }),
    activity(['v2', '陪伴独居老人聊天', 'hand-heart', '每周三下午，听老人讲讲过去的故事。', [-72, -24, -1, 2]], { score: 30 }),
    activity(['v3', '垃圾分类引导员', 'recycle', '早高峰一小时，引导邻居正确投放。', [-96, -72, -48, -46]], { locationAddress: '南门分类投放点' }),
  ],
}))

/**
 * The list is ordered newest first, from 6 to 850 hours ago, which matches `saveSignup` putting
 * new entries at the front.
 */
export const signupsOf = perWorld((): Signup[] => {
  // `hoursAgo` is a positive number and is negated for `inHours`, so 6 means six hours before now.
  const signup = (id: string, activityId: string, signUpStatus: string, hoursAgo: number): Signup =>
    ({
      id, activityId, signUpStatus, createTime: inHours(-hoursAgo), userId: '1', realName: '王晓梅', phone: '13800000001',
      registrationCount: 1,
    })
  // The entries cover the different stages: t4 can still be cancelled, t2 and v2 are running and
  // can be scanned, and the ones with status '2' are already checked in.
  return [
    signup('4', 't4', '1', 6),
    signup('3', 't2', '1', 30),
    signup('1', 'v2', '1', 50),
    signup('2', 'v3', '2', 90),
    signup('5', 't5', '2', 150),
    signup('6', 't6', '2', 850),
  ]
})

export function communityActivities(sandbox: Sandbox) {
  const { world, get, post } = sandbox
  const activities = activitiesOf(world)
  const signups = signupsOf(world)
  const base = '/app/communityActivity'

  // `includes` compares object identity, so `activity` must be the stored record and not a copy
  // from `seenBy`. For v3, checked in and of type 2, `userIntegral` is its score of 20; for t5,
  // also checked in but of type 1, it stays undefined.
  const ownFields = (activity: ActivityRecord, signup?: { id: string, signUpStatus: string }) => ({
    signupId: signup?.id,
    userIntegral: signup?.signUpStatus === '2' && activities[2].includes(activity) ? activity.score : undefined,
  })
  const { findActivity, seenBy, listIn, reward } = addActivityCalls(sandbox, base, activities, signups, ownFields)

  get(`${base}/queryCommunityActivityList`, ({ query, visitor }) => {
    // `listIn` narrows by community and type first. A missing name becomes the empty string, which
    // every name includes, so nothing is filtered out.
    const found = listIn(query.communityId, query.activityType)
      .filter(({ activityName }) => activityName.includes(query.activityName ?? ''))
    return pageOf(found.map(activity => seenBy(visitor, activity)), query)
  })

  get(`${base}/deleteSignup`, ({ user, query }) => {
    // The id and the owner must both match, so another user's sign-up gets the same refusal as an
    // unknown id.
    const signup = signups.find(({ id, userId }) => id === query.id && userId === user.userId)
    if (!signup) throw new Refusal('报名不存在')
    const activity = findActivity(signup.activityId)
    // A checked-in sign-up has already earned its points, so it can't be withdrawn even while the
    // sign-up period is open.
    if (signup.signUpStatus === '2' || !isSignupOpen(activity)) throw new Refusal('报名已截止，无法取消')
    signups.splice(signups.indexOf(signup), 1)
    // Gives back as many places as the sign-up took. Cancelling sign-up 4 takes t4 from 8 to 7.
    activity.registrationCount = Number(activity.registrationCount) - signup.registrationCount
  })

  post(`${base}/scanSignUp`, ({ user, body }) => {
    if (user.role !== 'property') throw new Refusal('只有物业工作人员可以签到')
    const signup = signups.find(({ id }) => id === String(body.signupId))
    if (!signup) throw new Refusal('报名不存在')
    // Together with the status set below, this makes sure that a second scan can't pay the points
    // again.
    if (signup.signUpStatus === '2') throw new Refusal('该报名已签到')
    const activity = findActivity(signup.activityId)
    if (!isRunning(activity)) throw new Refusal('不在活动时间内')
    // Written as a negated comparison so that NaN, from a missing or unreadable count, is refused
    // along with 0 and negative numbers.
    if (!(Number(body.signUpCount) > 0)) throw new Refusal('签到人数至少为1人')
    // The number of people who came replaces the number registered.
    Object.assign(signup, { signUpStatus: '2', registrationCount: Number(body.signUpCount) })
    // The points go to the owner of the sign-up, not to `user`, who is the staff member scanning.
    reward(signup.userId, activity)
    const page = activities[1].includes(activity) ? 'cummunity-activity/activityDetail' : 'volunteer/detail'
    sendMessage(world, signup.userId, {
      title: '签到成功', content: `${activity.activityName}，积分 +${activity.score}`, path: `/pagesProperty/${page}?id=${activity.id}`,
    })
  })
}
