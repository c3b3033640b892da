/*
 * Keeps the points of each user and the set of days on which they signed in, separately for each
 * world. The run of days, the place in the cycle and today's score are not stored but worked out
 * from that set whenever they are needed. Signing in therefore adds the day first and reads the
 * score afterwards.
 */
import dayjs from 'dayjs'
import type { SignInActivity } from '../../src/api/signIn.ts'
import { pageOf, Refusal, type Sandbox } from '../http.ts'
import { perWorld, type World } from '../world.ts'

/** The points of each user, and the days on which they signed in for them. */
export const pointsOf = perWorld(() => new Map([['1', 1260]]))
/**
 * A user without an entry starts at 0. A negative change takes points away, with no lower limit
 * here.
 */
export function addPoints(world: World, userId: string, change: number) {
  const points = pointsOf(world)
  points.set(userId, (points.get(userId) ?? 0) + change)
}
const signInsOf = perWorld(() => new Map<string, Set<string>>())

const bonusRewards = [{ day: 1, score: 2 }, { day: 3, score: 5 }, { day: 5, score: 8 }, { day: 7, score: 10 }]
const cycle = 7
const score = 5
const monthMaxIntegral = 200

const dayOf = (time: dayjs.Dayjs) => time.format('YYYY-MM-DD')

export function signIn({ world, get, post }: Sandbox) {
  const signIns = signInsOf(world)
  // 王晓梅 signed in on the last two days, and would get the bonus of the third one today.
  signIns.set('1', new Set([1, 2, 5, 6, 8].map(daysAgo => dayOf(dayjs().subtract(daysAgo, 'day')))))

  // The empty set for a new user is not stored here. The sign call has to put it into the map
  // itself.
  const daysOf = (userId: string) => signIns.get(userId) ?? new Set<string>()

  /** The length of the run that ends today, or yesterday while today is still open. */
  function runOf(days: Set<string>) {
    // With the sample days 1, 2, 5, 6 and 8 days ago, the count starts yesterday and stops at the
    // gap 3 days ago, which gives 2.
    let day = days.has(dayOf(dayjs())) ? dayjs() : dayjs().subtract(1, 'day')
    let length = 0
    for (; days.has(dayOf(day)); day = day.subtract(1, 'day')) length++
    return length
  }

  function stateOf(userId: string): SignInActivity {
    const days = daysOf(userId)
    const consecutiveDays = runOf(days)
    // The place in the cycle of seven: day 7 stays 7, day 8 becomes 1 again, and no run stays 0.
    const gradientConsecutiveDays = consecutiveDays && (consecutiveDays - 1) % cycle + 1
    const bonus = bonusRewards.find(({ day }) => day === gradientConsecutiveDays)?.score ?? 0
    const todayScore = days.has(dayOf(dayjs())) ? score + bonus : 0
    return { score, todayScore, consecutiveDays, gradientConsecutiveDays, bonusRewards, monthMaxIntegral }
  }

  get('/app/integerSignActivity/list', ({ query }) => pageOf(query.communityId ? [{ id: `9${query.communityId}` }] : [], query))
  // `yearMonth` is matched as the start of a 'YYYY-MM-DD' text. A page of 31 holds the longest
  // month.
  get('/app/integerSignActivity/signRecords', ({ user, query }) =>
    pageOf([...daysOf(user.userId)].filter(day => day.startsWith(query.yearMonth)).map(signDate => ({ signDate })), { pageSize: '31' }))
  get('/app/integerSignActivity/:id', ({ user }) => stateOf(user.userId))
  post('/app/integerSignActivity/sign', ({ user, body }) => {
    const today = dayOf(dayjs())
    const days = daysOf(user.userId)
    if (!body.activityId) throw new Refusal('签到活动不存在')
    if (days.has(today)) throw new Refusal('今日已签到')
    // Must come before `stateOf`, which gives 0 points while today is missing. For the sample user
    // the run becomes 3, so 5 + 5 points are added.
    signIns.set(user.userId, days.add(today))
    addPoints(world, user.userId, stateOf(user.userId).todayScore)
  })
}
