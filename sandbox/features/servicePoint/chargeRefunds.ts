/*
 * Gives cashiers the order list, its totals and the refunds. A refund has two steps: the post call
 * puts the order in status '5' and stores a refund that is due two seconds later, then
 * `finishRefunds` completes it once that time has passed. `finishRefunds` is registered as a timed
 * update and also runs at the start of each staff call. Orders come from the shared list in
 * `chargeOrders.ts` and are changed in place, so customers see the result too.
 */
import dayjs from 'dayjs'
import type { ChargeOrderRefund } from '../../../src/features/servicePoint/api/chargeOrder.ts'
import { sumMoney, toCents, toMoney, toYuan } from '../../../src/utils/money.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { chargeOrdersOf, tellCashiers, type StoredChargeOrder } from './chargeOrders.ts'
import { sendMessage } from '../../ground/messages.ts'
import { timedUpdatesOf } from '../../ground/phones.ts'
import { changeBalance } from '../payment/wallet.ts'

interface StoredRefund extends ChargeOrderRefund {
  orderId: string
  refundAmount: number
  /** The time when the payment provider will finish the refund. Finished refunds don't have it. */
  doneAt?: number
}

const timeFormat = 'YYYY-MM-DD HH:mm:ss'
/**
 * `slice(2)` drops the `XC` of the order code, and `count` tells several refunds of one order
 * apart.
 */
const createRefund = (
  { id: orderId, orderCode }: StoredChargeOrder, refundAmount: number, refundReason: string, count: number, time = dayjs(),
) => ({
  orderId, refundNo: `TK${orderCode.slice(2)}${count}`, refundAmount, refundReason, refundStatus: '1', createTime: time.format(timeFormat),
})

/**
 * The keys are the order's `payStatus`. Orders with another status get no past refund.
 */
const pastRefunds: Record<string, Partial<StoredRefund>> = {
  4: { refundStatus: '2' }, 5: { refundStatus: '1' }, 6: { refundStatus: '3', failMsg: '原支付账户已注销' },
}

export const chargeRefundsOf = perWorld(world => chargeOrdersOf(world)
  .filter(({ payStatus }) => pastRefunds[payStatus])
  .map((order): StoredRefund => {
    const time = dayjs(order.payTime).add(10, 'minute')
    // A past refund in progress has no process time. It has no `doneAt` either, so `finishRefunds`
    // passes over it and it stays in progress.
    const processTime = order.payStatus === '5' ? undefined : time.add(2, 'minute').format(timeFormat)
    // Past orders in status '5' or '6' have `refundMoney` 0, so their refunds cover the whole
    // payment.
    return {
      ...createRefund(order, order.refundMoney || order.realMoney, '与顾客协商一致', 1, time), ...pastRefunds[order.payStatus], processTime,
    }
  }))

function finishRefunds(world: World) {
  for (const refund of chargeRefundsOf(world)) {
    if (!refund.doneAt || refund.doneAt > Date.now()) continue
    const order = chargeOrdersOf(world).find(({ id }) => id === refund.orderId)!
    // Clearing `doneAt` keeps the next run from paying this refund out again. The process time is
    // when the refund was due, not when this run noticed it.
    Object.assign(refund, { refundStatus: '2', processTime: dayjs(refund.doneAt).format(timeFormat), doneAt: undefined })
    // Partial refunds add up here. A partial one also leads to '4', from which the rest can still
    // be refunded.
    Object.assign(order, { payStatus: '4', refundMoney: sumMoney([order.refundMoney, refund.refundAmount]) })
    const text = `${order.servicePointName}退款${toYuan(refund.refundAmount)}`
    if (order.channelCode === 'BALANCE') changeBalance(world, order.userId, 'refund', text, refund.refundAmount)
    sendMessage(world, order.userId, { title: '退款已到账', content: `${text}，已原路退回`, path: '/pages/car/order?moduleCode=6' })
    tellCashiers(world, '退款成功', `订单${order.orderCode}已退款${toYuan(refund.refundAmount)}`)
  }
}

/**
 * Subtracts in cents to avoid decimal remainders: 80 paid and 30 refunded gives (8000 - 3000) /
 * 100 = 50. Without a `payTime` nothing can be refunded.
 */
const refundableOf = ({ payTime, realMoney, refundMoney }: StoredChargeOrder) =>
  payTime ? (toCents(realMoney) - toCents(refundMoney)) / 100 : 0

export function chargeRefunds({ world, get, post }: Sandbox) {
  timedUpdatesOf(world).add(() => finishRefunds(world))

  function listForStaff({ user, query }: Call) {
    if (user.role !== 'cashier') throw new Refusal('没有操作权限', 403)
    // Must come before the filter, which would otherwise see due refunds still in status '5'.
    finishRefunds(world)
    // `createTime` has a `T` between date and time, so the space is replaced before the texts are
    // compared. Both limits are inclusive.
    const [from, to] = [query['params[beginTime]'], query['params[endTime]']].map(time => time?.replace(' ', 'T'))
    return chargeOrdersOf(world).filter(({ phonenumber, orderCode, payStatus, servicePointName, createTime }) =>
      (!query.phonenumber || phonenumber === query.phonenumber)
      && orderCode.includes(query.orderCode ?? '')
      && (!query.payStatus || payStatus === query.payStatus)
      && servicePointName!.includes(query.servicePointName ?? '')
      && (!from || createTime >= from) && (!to || createTime <= to))
  }

  get('/app/biz/chargeOrder/list', call =>
    pageOf(listForStaff(call).map(order => ({ ...order, finallyRealMoney: toMoney(refundableOf(order)) })), call.query))
  get('/app/biz/chargeOrder/summary', (call) => {
    const orders = listForStaff(call)
    // Money counts as received only for paid orders. The other totals include unpaid and cancelled
    // orders.
    const paid = orders.filter(({ payTime }) => payTime)
    return {
      orderMoney: sumMoney(orders.map(({ orderMoney }) => orderMoney)),
      couponMoney: sumMoney(orders.map(({ couponMoney }) => couponMoney)),
      realMoney: sumMoney(paid.map(({ realMoney }) => realMoney)),
      refundMoney: sumMoney(orders.map(({ refundMoney }) => refundMoney)),
    }
  })
  get('/app/biz/chargeOrder/refundList', (call) => {
    // The empty query turns the filters off but keeps the role check. An unknown order gives an
    // empty page.
    const order = listForStaff({ ...call, query: {} }).find(({ id }) => id === call.query.orderId)
    return pageOf(chargeRefundsOf(world).filter(({ orderId }) => orderId === order?.id), call.query)
  })
  post('/app/biz/chargeOrder/refund', (call) => {
    const { orderCode, refundAmount, refundReason } = call.body
    const order = listForStaff(call).find(order => order.orderCode === orderCode)
    if (!order) throw new Refusal('订单不存在')
    // A refund in progress isn't in `refundMoney` yet, so a second one would be checked against a
    // limit that is too high.
    if (order.payStatus === '5') throw new Refusal('上一笔退款处理中，请稍后再试')
    if (!['3', '4'].includes(order.payStatus)) throw new Refusal('当前订单不可退款')
    if (!(toCents(refundAmount) > 0) || toCents(refundAmount) > toCents(refundableOf(order))) throw new Refusal('退款金额超过可退金额')
    if (!String(refundReason ?? '').trim()) throw new Refusal('请输入退款原因')
    const refunds = chargeRefundsOf(world)
    order.payStatus = '5'
    // The count runs over the refunds of all orders: with four past ones, the first new refund
    // gets 5.
    refunds.unshift({ ...createRefund(order, toCents(refundAmount) / 100, refundReason, refunds.length + 1), doneAt: Date.now() + 2000 })
  })
}
