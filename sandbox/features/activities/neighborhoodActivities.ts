/*
 * Holds the sample neighbourhood activities and sign-ups of a world and answers the calls under
 * `/app/neighborhoodActivity`. Lists, details and sign-ups rely on `addActivityCalls`, as for
 * community activities, but here residents check in by themselves. `updateSignup` therefore asks
 * for proof of presence: a position within the activity's range and a photo. It also adds two
 * entries to the residents' menu.
 */
import type { NeighborhoodActivity } from '../../../src/features/activities/api/neighborhoodActivity.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { distance } from '../../places.ts'
import { perWorld } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { fileIdsIn } from '../../ground/oss.ts'
import { isRunning, planActivity, addActivityCalls, type Signup } from './signups.ts'

/** Type 1 is for all residents, type 2 for volunteers. For lists such as [-48, 20, 24, 28], see `Times` in signups.ts. */
const activitiesOf = perWorld(({ communities: [{ longitude, latitude }] }) => {
  // The activities take their position from the world's first community, so that community must
  // exist. `signInRange` is in metres, the unit in which `updateSignup` measures.
  const place = { longitude: Number(longitude), latitude: Number(latitude), signInRange: 200 }
  // `more` is spread last, so a single activity can override the shared place as well as the
  // planned defaults.
  const activity = (plan: Parameters<typeof planActivity>, more: Partial<NeighborhoodActivity> = {}): NeighborhoodActivity =>
    ({ ...planActivity(...plan), ...place, ...more })
  // n1 and m1 start one and two hours before now, so user 1, who is signed up for both, can check
  // in straight away. n3 is over, and n2 and m2 are still to come.
  return {
    1: [
      activity(['n1', '楼下象棋擂台赛', 'strategy trophy', '三局两胜，观棋不语，茶水管够。', [-24, 3, -1, 4]], {
        locationAddress: '中心花园凉亭', personLimit: 32, registrationCount: 19,
      }),
      activity(['n2', '邻里百家宴', 'cooking-pot bowl-food', '一家一道拿手菜，长桌上见。', [-48, 48, 72, 76]], { locationAddress: '南门广场', score: 15 }),
      activity(['n3', '楼下太极晨练', 'person-simple-tai-chi', '跟着陈师傅打一套二十四式。', [-200, -100, -72, -71]], { locationAddress: '望江公园', score: 5 }),
    ],
    2: [
      activity(['m1', '河道巡护半日行', 'waves hand', '沿江捡拾垃圾，记录水质。', [-72, -4, -2, 3]], {
        locationAddress: '江畔步道入口', registrationCount: 12, score: 30,
      }),
      activity(['m2', '独居老人送餐', 'bowl-steam', '午间一小时，把热饭送到老人手里。', [-24, 24, 48, 50]], {
        locationAddress: '云庭社区食堂', personLimit: 10, registrationCount: 4,
      }),
    ],
  }
})

/**
 * Spreading `participant` gives each entry its own object, so a check-in that changes
 * `registrationCount` doesn't affect the others.
 */
const neighborhoodSignupsOf = perWorld((): Signup[] => {
  const participant = { userId: '1', realName: '王晓梅', phone: '13800000001', registrationCount: 1 }
  return [
    { ...participant, id: '1', activityId: 'n1', signUpStatus: '1', createTime: inHours(-20) },
    { ...participant, id: '2', activityId: 'm1', signUpStatus: '1', createTime: inHours(-40) },
    { ...participant, id: '3', activityId: 'n3', signUpStatus: '2', createTime: inHours(-150) },
  ]
})

export function neighborhoodActivities(sandbox: Sandbox) {
  const { world, get, post } = sandbox
  const base = '/app/neighborhoodActivity'
  // No `moreFields` is passed, so `seenBy` adds nothing but the user's `signUpStatus`.
  const {
    findActivity, seenBy, signupOf, listIn, reward,
  } = addActivityCalls<NeighborhoodActivity>(sandbox, base, activitiesOf(world), neighborhoodSignupsOf(world))
  addResidentMenus(world, '我的社区', [
    ['邻里活动', 'balloon', '/pagesneighborhood/neighborhoodActivity/list'],
    ['邻里志愿', 'handshake', '/pagesneighborhood/volunteer/list'],
  ])

  get(`${base}/queryNeighborhoodActivityList`, ({ query, visitor }) =>
    pageOf(listIn(query.neighborhoodId, query.activityType).map(activity => seenBy(visitor, activity)), query))

  // The checks all run before the first change, so a refused check-in leaves the sign-up as it was
  // and can be tried again.
  post(`${base}/updateSignup`, ({ user, body }) => {
    const activity = findActivity(body.activityId)
    // The sign-up is looked up by user and activity, so residents can check in nobody but
    // themselves.
    const signup = signupOf(user, activity.id)
    if (!signup) throw new Refusal('您还未报名该活动')
    if (signup.signUpStatus === '2') throw new Refusal('您已签到')
    if (!isRunning(activity)) throw new Refusal('不在活动时间内')
    const place = { longitude: Number(activity.longitude), latitude: Number(activity.latitude) }
    const metres = distance(place, { longitude: Number(body.signUpLongitude), latitude: Number(body.signUpLatitude) })
    // The limit itself is allowed: 200 metres passes and 201 is refused. The negated form also
    // refuses a distance that is NaN.
    if (!(metres <= Number(activity.signInRange))) throw new Refusal(`您距活动地点${metres}米，请到现场签到`)
    if (!fileIdsIn(world, body.signUpPhoto).length) throw new Refusal('请上传签到照片')
    if (!(Number(body.signUpCount) > 0)) throw new Refusal('签到人数至少为1人')
    // Status "2" blocks another check-in, so the points below are paid once per sign-up.
    Object.assign(signup, { signUpStatus: '2', registrationCount: Number(body.signUpCount) })
    reward(user.userId, activity)
  })
}
