/*
 * Builds a resident's past laundry orders from a short table and answers with pages of them. Fees
 * are worked out from the price list, and the labels for status and service type go into the
 * world's dictionaries.
 */
import dayjs from 'dayjs'
import type { LaundryOrder } from '../../src/api/laundry.ts'
import { ownPageOf, type Sandbox } from '../http.ts'
import { perWorld } from '../world.ts'
import { dictionariesOf } from './dictionaries.ts'

export type StoredLaundryOrder = LaundryOrder & { id: string, userId: string, orderStatus: string }

/** Yuan, by what is washed. */
const prices: Record<string, number> = { 羽绒服: 38, 衬衫: 12, 西装套装: 45, 床品四件套: 40, 运动鞋: 25, 羊毛大衣: 48, 窗帘: 60 }

type Past = [daysAgo: number, orderStatus: string, serviceType: string, clothes: Record<string, number>]
/**
 * Newest first, since the mapping keeps this order. Each garment needs an entry in `prices`, or
 * the sums become NaN; each status and service type needs a label in the dictionaries below.
 */
const past: Past[] = [
  [0, 'pending_pickup', 'door', { 羽绒服: 2, 衬衫: 3 }],
  [2, 'washing', 'door', { 西装套装: 1 }],
  [5, 'returned', 'cabinet', { 床品四件套: 2, 窗帘: 1 }],
  [17, 'completed', 'door', { 运动鞋: 2, 衬衫: 4, 羊毛大衣: 1 }],
  [40, 'cancelled', 'cabinet', { 羊毛大衣: 1 }],
]

/** The latest one first. */
export const laundryOrdersOf = perWorld((): StoredLaundryOrder[] => past.map(([daysAgo, orderStatus, serviceType, clothes], index) => {
  // Two 羽绒服 at 38 and three 衬衫 at 12 make 112; with the door fee of 8 the order costs 120.
  const clothingAmount = Object.entries(clothes).reduce((sum, [name, quantity]) => sum + prices[name] * quantity, 0)
  const doorDeliveryFee = serviceType === 'door' ? 8 : 0
  // A fee item's id is the order's id followed by the item's position, so the first order has
  // '5000' and '5001'.
  return {
    id: String(500 - index), userId: '1', orderStatus, serviceType, contactName: '王晓梅', roomNo: '3幢1单元1202室',
    createTime: dayjs().subtract(daysAgo, 'day').hour(19).minute(20 + index).format('YYYY-MM-DDTHH:mm:ss'),
    feeItemList: Object.entries(clothes).map(([itemName, quantity], item) => ({ feeItemId: `${500 - index}${item}`, itemName, quantity })),
    clothingAmount, doorDeliveryFee, orderMoney: clothingAmount + doorDeliveryFee,
  }
}))

export function laundryOrders({ world, get }: Sandbox) {
  Object.assign(dictionariesOf(world), {
    laundry_order_status: { pending_pickup: '待取件', washing: '洗护中', returned: '已送回', completed: '已完成', cancelled: '已取消' },
    laundry_service_type: { door: '上门取送', cabinet: '洗衣柜自助' },
  })

  // This family wraps its rows.
  get('/app/laundryServiceOrder/list', call => ownPageOf(laundryOrdersOf(world), call, 'orderStatus').fields)
}
