/*
 * Gives each world a few car wash orders of user 1, spread over the last month, and lists the
 * caller's own orders by payment status. The status names go into the world's shared dictionaries,
 * under the same keys that the orders carry in `payStatus`.
 */
import dayjs from 'dayjs'
import type { WashCarOrder } from '../../src/api/washCar.ts'
import { ownPageOf, type Sandbox } from '../http.ts'
import { perWorld } from '../world.ts'
import { dictionariesOf } from './dictionaries.ts'

export type StoredWashCarOrder = WashCarOrder & { userId: string, payStatus: string }

/**
 * Sorted by days ago, since the stored list is not sorted again.
 */
const past: [daysAgo: number, payStatus: string, machineType: string, machineno: string, amount: number][] = [
  [0, '2', '1', 'A03', 15], [1, '1', '2', 'W01', 25], [6, '3', '1', 'A01', 12.5], [13, '9', '2', 'W02', 25], [27, '3', '2', 'W01', 25],
]

/** The latest one first. */
export const washCarOrdersOf = perWorld((): StoredWashCarOrder[] => past.map(([daysAgo, payStatus, machineType, machineno, amount], index) => {
  // The index moves the minute, so the third order is from 08:30:05. The order number is made from
  // this time, and two orders of the same second would share it.
  const created = dayjs().subtract(daysAgo, 'day').hour(8).minute(12 + index * 9).second(5)
  const createTime = created.format('YYYY-MM-DD HH:mm:ss')
  return { userId: '1', orderNo: `WC${created.format('YYYYMMDDHHmmss')}`, payStatus, machineType, machineno, createTime, amount }
}))

export function washCarOrders({ world, get }: Sandbox) {
  Object.assign(dictionariesOf(world), { service_wash_car_order_status: { 1: '待支付', 2: '洗车中', 3: '已完成', 9: '启动失败' } })

  get('/app/serviceWashCarOrder/list', call => ownPageOf(washCarOrdersOf(world), call, 'payStatus'))
}
