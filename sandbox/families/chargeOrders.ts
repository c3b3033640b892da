/** What residents paid at the community's service points. */
import dayjs from 'dayjs'
import type { ChargeOrder } from '../../src/api/chargeOrder.ts'
import { ownPageOf, type Sandbox } from '../http.ts'
import { perWorld } from '../world.ts'

export type StoredChargeOrder = ChargeOrder & { id: string, userId: string, orderMoney: number, realMoney: number, payStatus: string }

/**
 * `more` is spread last into the finished order, so it can replace any computed field.
 */
type Past = [daysAgo: number, point: string, payStatus: string, orderMoney: number, more?: Partial<StoredChargeOrder>]

/**
 * Rows run from the newest to the oldest, and the mapping below keeps this order. Ids count down
 * from 700 by position, so a row inserted in the middle shifts the ids of those after it.
 */
const past: Past[] = [
  [0, '云庭社区食堂', '1', 26],
  [1, '江畔便民维修点', '3', 45, { couponMoney: 5, couponReason: '便民服务立减券', remark: '换锁芯' }],
  [4, '云庭社区食堂', '3', 18.5],
  [9, '康乐理发室', '5', 30, { refundMoney: 0 }],
  [15, '江畔便民维修点', '4', 60, { refundMoney: 60, remark: '配件缺货，退款' }],
  [22, '康乐理发室', '6', 25],
  [31, '云庭社区食堂', '2', 32],
]

/** The latest one first. */
export const chargeOrdersOf = perWorld((): StoredChargeOrder[] => past.map(([daysAgo, servicePointName, payStatus, orderMoney, more], index) => {
  const created = dayjs().subtract(daysAgo, 'day').hour(11).minute(7 + index * 6).second(20)
  // Orders with status 1 or 2 get no payment time, way or channel.
  const isPaid = !['1', '2'].includes(payStatus)
  // A coupon lowers only `realMoney`: the order of 45 with `couponMoney` 5 has `realMoney` 40,
  // while `orderMoney` stays 45.
  return {
    id: String(700 - index), userId: '1', orderCode: `XC${created.format('YYYYMMDDHHmm')}${700 - index}`, phonenumber: '13800000001',
    servicePointName, areaName: '江畔云庭', payStatus, orderMoney, realMoney: orderMoney - Number(more?.couponMoney ?? 0),
    createTime: created.format('YYYY-MM-DDTHH:mm:ss'), ...(isPaid && {
      payTime: created.add(18, 'second').format('YYYY-MM-DDTHH:mm:ss'), payWay: '1', channelCode: 'WECHAT',
    }), ...more,
  }
}))

export function chargeOrders({ world, get }: Sandbox) {
  get('/app/biz/charge/order/myPage', call => ownPageOf(chargeOrdersOf(world), call, 'payStatus'))
}
