/*
 * Plays the server side of paying at a service point: it prices an order, starts its payment and
 * lets the owner list, read or cancel it. The orders live in one list per world, newest first,
 * which `chargeRefunds.ts` also reads and changes. A pay call checks the amount and coupon, starts
 * the payment, then stores the order and takes the coupon. The payment's callbacks later settle
 * that same order object: success marks it paid and tells the cashiers, failure cancels it and
 * gives the coupon back.
 */
import dayjs from 'dayjs'
import type { ChargeOrder, ChargeServicePoint } from '../../../src/features/servicePoint/api/chargeOrder.ts'
import { Refusal, pageOfUserRecords, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { couponsOf, checkCoupon, usableCoupons } from '../../ground/coupons.ts'
import { sendMessage } from '../../ground/messages.ts'
import { cancelPayment, startPayment, type Payment } from '../../ground/payments.ts'
import { countFrom } from '../../ground/records.ts'

/**
 * Money is in yuan, not cents. `realMoney` is what is left to pay after the coupon, and
 * `refundMoney` is the sum of the finished refunds.
 */
export type StoredChargeOrder = ChargeOrder & {
  id: string
  userId: string
  orderMoney: number
  realMoney: number
  refundMoney: number
  /**
   * '1' waits for payment, '2' is cancelled, '3' paid, '4' refunded at least in part, '5' has a
   * refund in progress and '6' a failed refund.
   */
  payStatus: string
  createTime: string
  userCouponId?: string
}

/** Coupons with this `useScope` can be used at service points. */
const pointScope = '7'
const servicePoints: (ChargeServicePoint & { id: string, name: string })[] =
  ['云庭社区食堂', '江畔便民维修点', '康乐理发室'].map((name, index) =>
    ({ id: String(index + 1), name, areaName: '江畔云庭', couponUseScope: pointScope }))

type PastOrder = [daysAgo: number, point: string, payStatus: string, orderMoney: number, more?: Partial<StoredChargeOrder>]

const chen = { userId: '2', phonenumber: '13800000002' }
const li = { userId: '8', phonenumber: '13800000008' }
const pastOrders: PastOrder[] = [
  [0, '云庭社区食堂', '1', 26],
  [1, '江畔便民维修点', '3', 45, { couponMoney: 5, couponReason: '便民服务立减券', remark: '换锁芯' }],
  [4, '云庭社区食堂', '3', 18.5],
  [9, '康乐理发室', '5', 30],
  [15, '江畔便民维修点', '4', 60, { refundMoney: 60, remark: '配件缺货，退款' }],
  [22, '康乐理发室', '6', 25],
  [31, '云庭社区食堂', '2', 32],
  [0, '云庭社区食堂', '3', 22, chen],
  [0, '康乐理发室', '3', 38, { ...li, channelCode: 'ALIPAY' }],
  [0, '江畔便民维修点', '4', 80, { ...chen, refundMoney: 30, remark: '修水龙头' }],
  [2, '云庭社区食堂', '3', 16.5, li],
  [5, '康乐理发室', '3', 58, chen],
]

/**
 * `more` is spread last, so it overrides the defaults and can move an order to another user or
 * channel. Ids count down from 700, which keeps them apart from new orders, numbered from 701 up.
 */
function toOrder([daysAgo, servicePointName, payStatus, orderMoney, more]: PastOrder, index: number): StoredChargeOrder {
  // Today's orders are placed some minutes ago, because a fixed hour could still lie in the
  // future: index 7 gives 5 + 7 × 7 = 54 minutes. Older ones start from 11:07:20, plus four
  // minutes per index.
  const created = daysAgo
    ? dayjs().subtract(daysAgo, 'day').hour(11).minute(7 + index * 4).second(20)
    : dayjs().subtract(5 + index * 7, 'minute')
  const isPaid = !['1', '2'].includes(payStatus)
  return {
    id: String(700 - index), userId: '1', orderCode: `XC${created.format('YYYYMMDDHHmm')}${700 - index}`, phonenumber: '13800000001',
    servicePointName, areaName: '江畔云庭', payStatus, orderMoney, realMoney: orderMoney - Number(more?.couponMoney ?? 0), refundMoney: 0,
    createTime: created.format('YYYY-MM-DDTHH:mm:ss'), ...(isPaid && {
      payTime: created.add(18, 'second').format('YYYY-MM-DDTHH:mm:ss'), payWay: '1', channelCode: 'WECHAT',
    }), ...more,
  }
}
/**
 * Times in this format sort correctly as text, so comparing b with a puts the newest first. The
 * pay call keeps that order by adding at the front.
 */
export const chargeOrdersOf = perWorld(() => pastOrders.map(toOrder).toSorted((a, b) => b.createTime.localeCompare(a.createTime)))

export function tellCashiers(world: World, title: string, content: string) {
  for (const { userId, role } of world.users) {
    if (role === 'cashier') sendMessage(world, userId, { title, content, path: '/pagesOrder/chargeOrder/orderManage' })
  }
}

const channelNames: Record<string, string> = { WECHAT: '微信', ALIPAY: '支付宝', UNIONPAY: '云闪付', BALANCE: '余额' }

function markPaid(world: World, order: StoredChargeOrder, { payChannel, channelCode, payTime }: Payment) {
  Object.assign(order, { payStatus: '3', payTime, payWay: payChannel, channelCode })
  // An order fully covered by its coupon brings in no money, so the cashiers get no message. A
  // channel without a name here is left out of the text.
  if (order.realMoney) tellCashiers(world, '收费到账通知', `${channelNames[channelCode] ?? ''}收款${order.realMoney}元`)
}

/**
 * An order paid without a coupon has no `userCouponId`, so nothing is found and nothing changes.
 */
function markCoupon(world: World, { userCouponId }: StoredChargeOrder, used: boolean) {
  const coupon = couponsOf(world).find(({ id }) => id === userCouponId)
  if (coupon) coupon.used = used
}

function cancel(world: World, order: StoredChargeOrder) {
  order.payStatus = '2'
  markCoupon(world, order, false)
}

/**
 * Accepts one to five digits with up to two decimals, which means 0.01 to 99999.99. "0.00" fits
 * the pattern but is refused as zero, and a missing value fails the pattern.
 */
function readAmount(text: string) {
  if (!/^\d{1,5}(\.\d{1,2})?$/.test(text) || !Number(text)) throw new Refusal('收款金额不正确')
  return Number(text)
}

const nextNumber = countFrom(701)

/**
 * Builds the order but neither stores it nor takes the coupon; the pay call does both. Bad input
 * throws before an order number is used up.
 */
function createOrder(world: World, { user, query }: Call): StoredChargeOrder {
  const point = findPoint(query.servicePointId)
  const orderMoney = readAmount(query.orderMoney)
  const coupons = usableCoupons(world, user.userId, point.couponUseScope)
  const chosenCoupon = query.userCouponId && coupons.find(({ id }) => id === query.userCouponId)
  const coupon = chosenCoupon && checkCoupon(chosenCoupon, orderMoney, '')
  // Without this check, an order whose coupon is no longer usable would go ahead at full price.
  if (query.userCouponId && !(coupon && coupon.usable)) throw new Refusal('优惠券已不可用，请重新选择')
  const couponMoney = coupon ? coupon.discountAmount! : 0
  const now = dayjs()
  const id = String(nextNumber(world))
  // `realMoney` is rounded to cents because the subtraction can leave a remainder: 20.1 - 5 gives
  // 15.100000000000001, which becomes 15.1.
  return {
    id, userId: user.userId, phonenumber: user.phonenumber, orderCode: `XC${now.format('YYYYMMDDHHmm')}${id}`,
    servicePointName: point.name, areaName: point.areaName, remark: query.remark, payStatus: '1', refundMoney: 0,
    orderMoney, realMoney: Math.round((orderMoney - couponMoney) * 100) / 100, createTime: now.format('YYYY-MM-DDTHH:mm:ss'),
    ...(coupon && { couponMoney, couponReason: coupon.couponName, userCouponId: String(coupon.id) }),
  }
}

function findPoint(id: string) {
  const point = servicePoints.find(point => point.id === id)
  if (!point) throw new Refusal('服务点不存在')
  return point
}

export function chargeOrders({ world, get }: Sandbox) {
  const common = {
    userId: '1', sourceType: 'activity', useScope: pointScope, useScopeLabel: '限现场消费',
    expireTime: dayjs().add(20, 'day').format('YYYY-MM-DD 23:59:59'),
  }
  couponsOf(world).push(
    { ...common, id: '571', couponName: '邻里食堂立减券', couponType: 'amount', couponTypeLabel: '满减券', faceValue: 5, minAmount: 20 },
    { ...common, id: '572', couponName: '便民服务九折券', couponType: 'discount', couponTypeLabel: '折扣券', discountRate: 9, minAmount: 50 },
  )

  const base = '/app/biz/charge/order'
  // Another user's order gets the same refusal as a missing one.
  function findOwnOrder({ user }: Call, code: string) {
    const order = chargeOrdersOf(world).find(({ orderCode, userId }) => orderCode === code && userId === user.userId)
    if (!order) throw new Refusal('订单不存在')
    return order
  }

  get('/app/biz/charge/servicePoint/:id', ({ params }) => findPoint(params.id))
  // Coupons that don't fit the amount stay in the list, behind the usable ones. The sort is
  // stable, so both groups keep their order.
  get(`${base}/availableCoupons`, ({ user, query }) =>
    usableCoupons(world, user.userId, findPoint(query.servicePointId).couponUseScope)
      .map(coupon => checkCoupon(coupon, readAmount(query.orderAmount), ''))
      .toSorted((a, b) => Number(b.usable) - Number(a.usable)))
  get(`${base}/pay`, (call) => {
    const order = createOrder(world, call)
    const answer = startPayment(world, {
      orderNo: order.orderCode, userId: order.userId, subject: order.servicePointName!, amount: order.realMoney,
      isPaid: () => order.payStatus === '3', onPaid: payment => markPaid(world, order, payment), onFailed: () => cancel(world, order),
    }, call.query, call.origin)
    // This comes after `startPayment`, so if that throws, no order is stored and the coupon stays
    // free.
    chargeOrdersOf(world).unshift(order)
    markCoupon(world, order, true)
    return { ...answer, orderCode: order.orderCode }
  })
  get(`${base}/cancelPending`, (call) => {
    const order = findOwnOrder(call, call.query.orderCode)
    // An order with a status other than these two has already been paid.
    if (!['1', '2'].includes(order.payStatus)) throw new Refusal('订单已支付')
    cancelPayment(world, order.orderCode)
    cancel(world, order)
  })
  get(`${base}/myPage`, call => pageOfUserRecords(chargeOrdersOf(world), call, 'payStatus'))
  get(`${base}/:orderCode`, call => findOwnOrder(call, call.params.orderCode))
}
