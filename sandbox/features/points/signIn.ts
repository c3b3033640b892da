/*
 * Handles the daily check-in and its points. Each check-in is stored as a day with the points
 * earned, and everything else is derived from those days: the current run, the place in the bonus
 * cycle and what is left of the monthly maximum. The reward must be worked out before today is
 * stored, because `rewardOf` counts today as the next day of the run.
 */
import dayjs from 'dayjs'
import type { SignInActivity } from '../../../src/features/points/api/signIn.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { addPoints } from './points.ts'

/** The outer key consists of the user and the community, and the inner key is the day. */
const checkInsOf = perWorld(() => new Map<string, Map<string, number>>())

const bonusRewards = [{ day: 1, score: 2 }, { day: 3, score: 5 }, { day: 5, score: 8 }, { day: 7, score: 10 }]
/** The bonuses start again after this many days. */
const cycle = 7
const score = 5
/**
 * The cap can be reached: a full cycle earns 35 base points and 25 in bonuses, so three cycles
 * give 180. The next two days bring the total to 192, and the day after earns 8 instead of 10.
 */
const monthMaxIntegral = 200

const dayOf = (time: dayjs.Dayjs) => time.format('YYYY-MM-DD')

export function dailyCheckIn({ world, get, post }: Sandbox) {
  const checkIns = checkInsOf(world)
  const daysOf = (userId: string, communityId: string) => {
    const key = `${userId}/${communityId}`
    if (!checkIns.has(key)) checkIns.set(key, new Map())
    return checkIns.get(key)!
  }
  // These samples leave a run of two days up to yesterday, so today is the third day and earns 5 +
  // 5 points, unless the cap cuts it. The gaps at 3, 4 and 7 days ago break the earlier runs.
  for (const [daysAgo, earned] of [[1, 5], [2, 7], [5, 5], [6, 7], [8, 7]]) {
    daysOf('1', '101').set(dayOf(dayjs().subtract(daysAgo, 'day')), earned)
  }

  const idOf = (communityId: string) => `9${communityId}`
  const communityOf = (activityId: string) => world.communities.map(({ id }) => String(id)).find(id => idOf(id) === activityId)

  /** Counts the days in a row on which the user checked in. */
  function runOf(days: Map<string, number>) {
    // Before today's check-in the count starts from yesterday, so a run is not shown as broken
    // while the user can still continue it.
    let day = days.has(dayOf(dayjs())) ? dayjs() : dayjs().subtract(1, 'day')
    let length = 0
    for (; days.has(dayOf(day)); day = day.subtract(1, 'day')) length++
    return length
  }

  // Day 7 stays 7 and day 8 becomes 1 again. A run of 0 stays 0.
  const cycleDayOf = (run: number) => run && (run - 1) % cycle + 1

  function rewardOf(days: Map<string, number>) {
    const bonus = bonusRewards.find(({ day }) => day === cycleDayOf(runOf(days) + 1))?.score ?? 0
    const month = dayOf(dayjs()).slice(0, 7)
    const earned = [...days].reduce((sum, [day, points]) => day.startsWith(month) ? sum + points : sum, 0)
    // With 192 points earned this month, only 8 are left, whatever the bonus. The lower bound
    // prevents a negative reward.
    return Math.max(0, Math.min(score + bonus, monthMaxIntegral - earned))
  }

  function stateOf(days: Map<string, number>): SignInActivity {
    const consecutiveDays = runOf(days)
    // After the check-in this shows what was really earned, and before it what a check-in would
    // earn. A stored 0 counts as a check-in, which is why `??` is used.
    const todayScore = days.get(dayOf(dayjs())) ?? rewardOf(days)
    return { score, todayScore, consecutiveDays, gradientConsecutiveDays: cycleDayOf(consecutiveDays), bonusRewards, monthMaxIntegral }
  }

  get('/app/integerSignActivity/list', ({ query }) => pageOf(query.communityId ? [{ id: idOf(query.communityId) }] : [], query))
  get('/app/integerSignActivity/signRecords', ({ user, query }) => {
    // `yearMonth` has to look like the start of a stored day, such as "2024-05". The page size of
    // 31 fits any month.
    const days = [...daysOf(user.userId, query.communityId).keys()].filter(day => day.startsWith(query.yearMonth))
    return pageOf(days.map(signDate => ({ signDate })), { pageSize: '31' })
  })
  get('/app/integerSignActivity/:id', ({ user, params: { id } }) => {
    const communityId = communityOf(id)
    return communityId && stateOf(daysOf(user.userId, communityId))
  })
  post('/app/integerSignActivity/sign', ({ user: { userId }, body }) => {
    const communityId = communityOf(String(body.activityId))
    if (!communityId) throw new Refusal('签到活动不存在')
    const days = daysOf(userId, communityId)
    const today = dayOf(dayjs())
    if (days.has(today)) throw new Refusal('今日已签到')
    const earned = rewardOf(days)
    days.set(today, earned)
    addPoints(world, { userId, communityId }, earned, '每日签到')
  })
}
