/*
 * Serves a fixed set of sample meal orders, one list per world. `toOrder` turns each row of
 * `meals` into a full order with a date relative to today, and the request returns the user's own
 * orders, page by page, with `payStatus` from the query matched against `status`.
 */
import dayjs from 'dayjs'
import type { CateringOrder } from '../../../src/features/servicePoint/api/catering.ts'
import { pageOfUserRecords, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

interface StoredCateringOrder extends CateringOrder {
  userId: string
  status: string
}

type Meal = [
  daysAhead: number, status: string, stallName: string, dishName: string, qty: number, price: number, more?: Partial<StoredCateringOrder>,
]
/**
 * The rows cover a different status each, so every one of them can be seen in the app.
 */
const meals: Meal[] = [
  [1, '0', '家常小炒', '番茄牛腩饭', 2, 24],
  [1, '10', '杭帮风味', '东坡肉套餐', 1, 32, { payAmount: 28 }],
  [0, '20', '粥面点心', '虾仁云吞面', 1, 18],
  [0, '30', '粥面点心', '手工小笼', 2, 15, { deliveryType: 'self', statusName: '请到2号窗口取餐' }],
  [0, '31', '家常小炒', '青椒肉丝饭', 1, 20],
  [0, '32', '轻食沙拉', '鸡胸藜麦碗', 1, 26],
  [0, '33', '杭帮风味', '西湖醋鱼套餐', 1, 38, { payAmount: 33 }],
  [-2, '40', '粥面点心', '皮蛋瘦肉粥', 1, 9.5, { deliveryType: 'self' }],
  [-5, '90', '轻食沙拉', '三文鱼波奇碗', 1, 36],
]

/**
 * Ids count down from 9100, and all orders belong to user "1". Two portions at 24 give a total of
 * 48. `more` comes last, so a row can lower `payAmount` to 28 while `totalAmount` stays at 32.
 */
const toOrder = ([daysAhead, status, stallName, dishName, qty, price, more]: Meal, index: number): StoredCateringOrder => ({
  id: String(9100 - index), userId: '1', status, regionName: '江畔云庭', canteenName: '云庭社区食堂', stallName, dishName, qty,
  mealDate: dayjs().add(daysAhead, 'day').format('YYYY-MM-DD'), deliveryType: 'door',
  totalAmount: price * qty, payAmount: price * qty, ...more,
})
const cateringOrdersOf = perWorld(() => meals.map(toOrder))

export function cateringOrders({ world, get }: Sandbox) {
  get('/app/rms/list', call => pageOfUserRecords(cateringOrdersOf(world), call, 'status', call.query.payStatus))
}
