/*
 * Keeps the points of all users as one list of movements per world, newest first, and serves
 * totals, history and transfers from it. No balance is stored: `pointsOf` adds up the matching
 * movements each time. Points belong to a user, a community and a category, and one movement can
 * take from several categories. Changes go through `addPoints` and `spendPoints`, which other
 * features can call too, and `spendPoints` checks the total before it writes.
 */
import dayjs, { type Dayjs } from 'dayjs'
import type { PointsRecord } from '../../../src/features/points/api/points.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { sendMessage } from '../../ground/messages.ts'
import { FullAnswer, pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'

type Category = 'daily' | 'volunteer'
/**
 * The order of the keys matters: `spendPoints` takes from the daily points first.
 */
const categories = { daily: '日常积分', volunteer: '志愿积分' }

interface Movement extends PointsRecord {
  id: string
  createTime: string
  userId: string
  communityId: string
  /** How many points the user got or spent in each category. */
  parts: Partial<Record<Category, number>>
}

/** A missing `communityId` means the first community, and an empty one means all communities. */
interface Account { userId: string, communityId?: string }

const sum = (numbers: number[]) => numbers.reduce((all, number) => all + number, 0)

/**
 * The time of day depends on the number of days, so it varies but stays the same on each start: 12
 * days ago gives 09:24.
 */
const daysAgo = (days: number) => dayjs().subtract(days, 'day').hour(8 + days % 11).minute(days * 7 % 60)
/**
 * Months count from 0 in dayjs, so `lastYear(4)` is in April.
 */
const lastYear = (month: number) => dayjs().subtract(1, 'year').month(month - 1).date(16).hour(15)

/**
 * A row without a category counts as daily. For user 1 these rows add up to 650 daily and 610
 * volunteer points.
 */
const past: [time: Dayjs, reason: string, change: number, category?: Category][] = [
  [lastYear(4), '志愿服务：陪伴独居老人聊天', 240, 'volunteer'],
  [lastYear(6), '去年上半年签到累计', 251],
  [lastYear(8), '志愿服务：暑期图书角值守', 260, 'volunteer'],
  [lastYear(10), '主题活动：社区文化节', 150],
  [daysAgo(300), '志愿服务：春节敬老走访', 290, 'volunteer'],
  [daysAgo(210), '邀请新用户下载', 150],
  [daysAgo(160), '主题活动：社区运动会', 150],
  [daysAgo(120), '兑换代金券：邻里空间立减券', -60],
  [daysAgo(100), '志愿服务：夏夜纳凉巡逻', 300, 'volunteer'],
  [daysAgo(62), '邻里互助：帮邻居代取快递', 80],
  [daysAgo(40), '兑换商品券：抽纸一提', -180],
  [daysAgo(32), '主题活动：秋日江边健步走', 20],
  [daysAgo(31), '优质反馈：秋日江边健步走', 10],
  [daysAgo(20), '转赠给陈伯：谢谢修灯', -40],
  [daysAgo(16), '每日问答', 15],
  [daysAgo(15), '每日问答', 12],
  [daysAgo(12), '兑换商品券：东北大米 5kg', -500, 'volunteer'],
  [daysAgo(10), '每日问答', 12],
  [daysAgo(9), '每日问答', 9],
  [daysAgo(8), '每日签到', 7],
  [daysAgo(6), '每日签到', 7],
  [daysAgo(6), '主题活动：亲子陶艺下午', 20],
  [daysAgo(5), '每日签到', 5],
  [daysAgo(4), '邻里活动', 20],
  [daysAgo(3), '志愿服务：垃圾分类引导员', 20, 'volunteer'],
  [daysAgo(2), '每日签到', 7],
  [daysAgo(1), '每日签到', 5],
]

/**
 * The default applies only to a missing `communityId`. An empty one would be stored as it is, and
 * a search for a single community would not find the movement.
 */
function addMovement(
  movements: Movement[], { userId, communityId = '101' }: Account, parts: Movement['parts'], changeReason: string, time = dayjs(),
) {
  const touched = Object.keys(parts)
  // `categoryCode` stays empty when several categories are involved, because no single one fits.
  // `integralChange` is the sum of `parts`, so the two always agree here.
  movements.unshift({
    id: String(movements.length + 1), userId, communityId, parts, changeReason, createTime: time.format('YYYY-MM-DD HH:mm:ss'),
    integralChange: sum(Object.values(parts)), categoryCode: touched.length === 1 ? touched[0] : '',
  })
}

const movementsOf = perWorld(() => {
  const movements: Movement[] = []
  for (const [time, reason, change, category = 'daily'] of past) {
    addMovement(movements, { userId: '1' }, { [category]: change }, reason, time)
  }
  addMovement(movements, { userId: '1', communityId: '102' }, { daily: 86 }, '主题活动：金桂花园赏桂会', daysAgo(70))
  // The rows from last year and those counted in days can overlap, depending on today's date, so
  // the order of insertion is not enough. Later movements are put in front, which keeps the newest
  // first.
  return movements.toSorted((one, other) => other.createTime.localeCompare(one.createTime))
})

const findMovements = (world: World, { userId, communityId = '101' }: Account) =>
  movementsOf(world).filter(movement => movement.userId === userId && (!communityId || movement.communityId === communityId))

/**
 * With a category, only its share of each movement counts, and an unknown category gives 0.
 */
export const pointsOf = (world: World, account: Account, category?: string) =>
  sum(findMovements(world, account).map(({ parts, integralChange }) => category ? parts[category as Category] ?? 0 : integralChange))

export function addPoints(world: World, account: Account, change: number, reason: string, category: Category = 'daily') {
  // A change of 0 leaves no entry in the history.
  if (change) addMovement(movementsOf(world), account, { [category]: change }, reason)
}

/** Without `category`, the points may come from several categories. */
export function spendPoints(world: World, account: Account, cost: number, reason: string, category?: string) {
  // Without this check the loop would run out of points with some of the cost left, and the
  // movement would record less than the cost.
  if (cost > pointsOf(world, account, category)) throw new Refusal('积分不足')
  let left = cost
  const parts: Movement['parts'] = {}
  // With 650 daily and 610 volunteer points, a cost of 700 takes 650 and then 50, and both parts
  // go into one movement.
  for (const name of (category ? [category] : Object.keys(categories)) as Category[]) {
    const part = Math.min(left, pointsOf(world, account, name))
    if (part > 0) parts[name] = -part
    left -= part
  }
  if (cost) addMovement(movementsOf(world), account, parts, reason)
}

const validYears = 2
const transferLimits = { least: 10, most: 500 }

/**
 * Counts everything ever spent against the oldest points first. The four rows from last year give
 * 901 and the spending is 780, so 121 would expire, plus any other points that were earned before
 * this year.
 */
function sumExpiring(world: World, account: Account) {
  const movements = findMovements(world, account)
  // With two valid years, this picks the points earned last year or earlier. The year is read from
  // the first four characters of `createTime`.
  const old = movements.filter(({ createTime, integralChange }) =>
    integralChange > 0 && Number(createTime.slice(0, 4)) <= dayjs().year() - validYears + 1)
  const spent = movements.filter(({ integralChange }) => integralChange < 0)
  return Math.max(0, sum([...old, ...spent].map(({ integralChange }) => integralChange)))
}

export function points({ world, get, post }: Sandbox) {
  // The values serve as keys, so two settings with the same value would overwrite each other. The
  // limits come from `transferLimits`, which the transfer call also enforces.
  Object.assign(dictionariesOf(world), {
    integral_category: categories,
    // Each key is a setting's value, and the text after it is the setting's name.
    integral_config: {
      2: 'absent_deduction_score',
      [transferLimits.least]: 'user_min_transfer_integral',
      [transferLimits.most]: 'user_max_transfer_integral',
    },
  })

  const base = '/app/integral'
  get(`${base}/getUserIntegral`, ({ user: { userId }, query: { communityId } }) =>
    ({ communityId, totalIntegral: pointsOf(world, { userId, communityId }) }))
  get(`${base}/getUserIntegralByIntegralCategory`, ({ user: { userId }, query: { communityId, integralCategory } }) =>
    ({ communityId, totalIntegral: pointsOf(world, { userId, communityId }, integralCategory) }))
  get(`${base}/getYearEndExpiringIntegralTotal`, ({ user: { userId }, query: { communityId } }) =>
    sumExpiring(world, { userId, communityId }))

  post(`${base}/getIntegralDetailList`, ({ user: { userId }, body }) => {
    // Any direction other than EXPENSE, even a missing one, lists the points that were earned.
    const isWanted = ({ integralChange }: Movement) => body.changeDirection === 'EXPENSE' ? integralChange < 0 : integralChange > 0
    // A missing `communityId` becomes an empty text here and so means all communities, while the
    // totals above fall back to the first one.
    const own = findMovements(world, { userId, communityId: String(body.communityId ?? '') }).filter(isWanted)
    // `parts` is used for counting inside this module and is left out of the answer.
    const records = own.map(({ parts: _, ...record }): PointsRecord => record)
    return new FullAnswer({ data: pageOf(records, body).fields })
  })

  post(`${base}/transferToUser`, ({ user, body }) => {
    const communityId = String(body.communityId ?? '')
    if (!communityId) throw new Refusal('请先选择小区')
    const amount = Number(body.integralAmount)
    const receiver = world.users.find(({ phonenumber }) => phonenumber === body.toUserPhone)
    if (!receiver) throw new Refusal('该手机号未注册')
    // Compares the objects themselves, so `user` has to be the same object as in `world.users`.
    if (receiver === user) throw new Refusal('不能转赠给自己')
    // The nickname is optional, but if it is given it must match the owner of the phone number.
    if (body.toUserNickname && body.toUserNickname !== receiver.nickName) throw new Refusal('手机号与昵称不一致，请核对')
    // Both limits are allowed amounts, so 10 and 500 pass. A text that is not a number becomes NaN
    // and fails the integer test.
    if (!Number.isInteger(amount) || amount < transferLimits.least || amount > transferLimits.most) throw new Refusal('转赠积分不在限额内')
    const reason = String(body.transferReason ?? '').trim()
    if (!reason) throw new Refusal('请输入原因')
    // Spending comes first: if the points are too few, it throws and the receiver gets neither
    // points nor a message. The points may come from both categories, but the receiver gets them
    // all as daily points.
    spendPoints(world, { userId: user.userId, communityId }, amount, `转赠给${receiver.nickName}：${reason}`)
    addPoints(world, { userId: receiver.userId, communityId }, amount, `${user.nickName}转赠：${reason}`)
    sendMessage(world, receiver.userId, {
      title: `${user.nickName}送您 ${amount} 积分`, content: reason, path: '/pagesneighborhood/points/details',
    })
  })
}
