/*
 * Plays the server side of property fees: it makes bills for each house, prices a selection, opens
 * an order, starts its payment and records the result. A request first passes billsOfHouse, which
 * ties the house to the caller, then priceOf, beginOrder and payOrder. The bills change only
 * later, when the payment reports success and settle runs. Bills, orders and payment records are
 * kept per world and are shared with the older calls in propertyPay.ts, so an order from either
 * side can close one from the other.
 */
import dayjs from 'dayjs'
import type {
  FeeSelection, PropertyBill, PropertyFeeHouse, PropertyFeeOrderRequest, PropertyFeePaymentRecord, PropertyFeePayInfo,
} from '../../../src/features/fees/api/propertyFee.ts'
import { formatMonthRange } from '../../../src/features/fees/feeTexts.ts'
import { sumMoney } from '../../../src/utils/money.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type House, type World } from '../../world.ts'
import { isBound } from '../houses/houseBindings.ts'
import { couponsOf, usableCoupons, type StoredCoupon } from '../../ground/coupons.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { closeTrades, isPaymentPending, startPayment, tradesOf, type Payment } from '../../ground/payments.ts'

/**
 * A stored bill, with payStatus 0 for unpaid and 1 for paid. The lines field is internal: the list
 * call drops it and the detail call sends it under the name details.
 */
export type Bill = PropertyBill & { id: string, houseId: string, payableAmount: number, lines: FeeLine[] }
interface FeeLine {
  detailId: string
  categoryName: string
  sourceItemName: string
  amount: number
  discountAmount: number
  payableAmount: number
}
/**
 * The amount is fixed when the order is opened, after discounts, coupon and prepaid money. The
 * coupon is kept here so that settle can mark it used once the payment succeeds.
 */
interface Order extends FeeSelection {
  outTradeNo: string
  userId: string
  amount: number
  coupon?: StoredCoupon
  /** What this order takes from the house's prepaid money, in yuan. */
  prepaid: number
  /**
   * '1' is open, '2' is closed or failed, and '3' is paid. Only an open order blocks or gives way
   * to a later one, and only a paid one lowers the prepaid money.
   */
  payStatus: '1' | '2' | '3'
}

const feeScope = '5'
/**
 * Runs to the last second of the day, so that a coupon stays valid throughout its final date.
 */
const inDays = (days: number) => dayjs().add(days, 'day').endOf('day').format('YYYY-MM-DD HH:mm:ss')

/**
 * The discount is passed as a positive number and subtracted here: an amount of 208 with a
 * discount of 6 gives 202 payable.
 */
const line = (id: string, categoryName: string, sourceItemName: string, amount: number, discountAmount = 0): FeeLine =>
  ({ detailId: id, categoryName, sourceItemName, amount, discountAmount, payableAmount: sumMoney([amount, -discountAmount]) })

/**
 * Makes 15 monthly bills, oldest first and ending with the current month. Other code reads the
 * first and last entry as the earliest and latest month, so this order must stay.
 */
function createBills({ houseId }: House) {
  const now = dayjs()
  // Unpaid are last year's December, the previous month and the current month. In January the
  // first two are the same month, which leaves two unpaid bills instead of three.
  const unpaid = [`${now.year() - 1}-12`, ...[1, 0].map(months => now.subtract(months, 'month').format('YYYY-MM'))]
  return Array.from({ length: 15 }, (_, index): Bill => {
    // Each month is counted back from the same moment. Day.js moves day 31 to the end of a shorter
    // month, so no month is skipped or repeated.
    const billMonth = now.subtract(14 - index, 'month').format('YYYY-MM')
    const id = `${houseId}${billMonth.replace('-', '')}`
    // The remainder is taken before the multiplication, so areas run from 80 to 116 in steps of 6.
    // House 8 gives 8 % 7 = 1 and an area of 86.
    const area = 80 + Number(houseId) % 7 * 6
    // The order of the lines matters, because propertyPay.ts reads them by position. For an area
    // of 80, the oldest bill comes to 202 + 18.4 + 32 = 252.4, and each later month costs 1 yuan
    // more.
    const lines = [
      line(`${id}1`, '物业服务', '物业服务费', area * 2.6, 6), line(`${id}2`, '公共能耗', '公摊水电费', 18.4 + index),
      line(`${id}3`, '物业服务', '电梯运行费', 32),
    ]
    return {
      id, houseId: String(houseId), billMonth, payStatus: unpaid.includes(billMonth) ? 0 : 1, lines,
      payableAmount: sumMoney(lines.map(({ payableAmount }) => payableAmount)),
    }
  })
}

export const allBillsOf = perWorld(world => new Map<string, Bill[]>(world.houses.map(house => [String(house.houseId), createBills(house)])))
export const feeOrdersOf = perWorld(() => new Map<string, Order>())
export const feePaymentsOf = perWorld(() => [] as (PropertyFeePaymentRecord & { houseId: string })[])
/** What each house has prepaid at first, in yuan. */
const firstPrepaid = 30

/**
 * Returns the stored array itself, not a copy, so a status changed on one of its bills is seen by
 * later calls. An unknown house, another user's house and an unbound one get the same refusal.
 */
export function billsOfHouse(world: World, { user }: Call, houseId: unknown) {
  const house = world.houses.find(house => String(house.houseId) === String(houseId) && house.userId === user.userId && isBound(house))
  if (!house) throw new Refusal('房屋不存在')
  const bills = allBillsOf(world)
  // A house added after the map was built has no bills yet, so they are made on first request.
  if (!bills.has(String(houseId))) bills.set(String(houseId), createBills(house))
  return bills.get(String(houseId))!
}

/**
 * Returns the bills in stored order, oldest first, whatever the order of the ids in the request.
 */
function findSelected(world: World, call: Call, { houseId, billIds }: FeeSelection) {
  const bills = billsOfHouse(world, call, houseId).filter(({ id }) => billIds.map(String).includes(id))
  // The length check catches unknown ids and repeated ones: the same id sent twice finds one bill
  // for two ids and is refused. An empty selection is refused as well.
  if (!bills.length || bills.length !== billIds.length) throw new Refusal('账单不存在')
  if (bills.some(({ payStatus }) => payStatus !== 0)) throw new Refusal('账单已缴清，请刷新后重试')
  return bills
}

/**
 * A face value wins over a rate. The rate counts in tenths of the price still to pay, so 8.5 on a
 * base of 200 takes off 30, and the default of 10 takes off nothing. The cap at the base keeps the
 * price from going below zero.
 */
const deductionOf = ({ faceValue = 0, discountRate = 10 }: StoredCoupon, base: number) =>
  Math.min(base, sumMoney([faceValue || base * (1 - discountRate / 10)]))

/**
 * Works out the balance from paid orders instead of storing it. An open order therefore reserves
 * nothing, and a closed or failed one needs no refund.
 */
function prepaidLeft(world: World, houseId?: string) {
  const paid = [...feeOrdersOf(world).values()].filter(order => order.houseId === houseId && order.payStatus === '3')
  return Math.max(0, sumMoney([firstPrepaid, ...paid.map(({ prepaid }) => -prepaid)]))
}

/**
 * Applies the discounts first, then the coupon, then the prepaid money, each to what the step
 * before has left. Three bills of 250 make 750, less 4.5 and 10 gives 735.5; a coupon of 20 leaves
 * 715.5, and 30 prepaid leaves 685.5. With no bills the base is 0, so the other amounts are 0 too.
 */
function priceOf(world: World, bills: Bill[], coupon?: StoredCoupon): PropertyFeePayInfo {
  const originalAmount = sumMoney(bills.map(({ payableAmount }) => payableAmount))
  const monthDiscountAmount = sumMoney([bills.length * 1.5])
  const rangeOnceDiscountAmount = bills.length > 2 ? 10 : 0
  const base = sumMoney([originalAmount, -monthDiscountAmount, -rangeOnceDiscountAmount])
  const couponDeductAmount = coupon ? deductionOf(coupon, base) : 0
  const prepayDeductAmount = Math.min(prepaidLeft(world, bills[0]?.houseId), sumMoney([base, -couponDeductAmount]))
  const totalAmount = sumMoney([base, -couponDeductAmount, -prepayDeductAmount])
  return { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount, couponDeductAmount, prepayDeductAmount, totalAmount }
}

/**
 * Without an id it returns undefined, which priceOf takes as no coupon. An id that is no longer
 * among the user's usable coupons is refused, so that the price doesn't silently rise.
 */
function findCoupon(world: World, userId: string, id?: string) {
  const coupon = usableCoupons(world, userId, feeScope).find(coupon => coupon.id === id)
  if (id && !coupon) throw new Refusal('优惠券已失效，请重新选择')
  return coupon
}

/**
 * Runs when the payment succeeds, and is the one place that marks bills paid and the coupon used.
 * It takes the first and last months by position, so the bills must come oldest first, as
 * findSelected returns them.
 */
function settle(world: World, order: Order, bills: Bill[], { channelCode, payTime }: Payment) {
  order.payStatus = '3'
  if (order.coupon) order.coupon.used = true
  bills.forEach(bill => (bill.payStatus = 1))
  const months = bills.map(({ billMonth }) => billMonth)
  const methods: Record<string, string> = { WECHAT: '微信支付', ALIPAY: '支付宝支付', UNIONPAY: '云闪付', ZERO: '预存抵扣' }
  // New records go to the front, so lists show the latest payment first. The id is worked out
  // before the insertion, which makes the first record P1.
  feePaymentsOf(world).unshift({
    id: `P${feePaymentsOf(world).length + 1}`, houseId: order.houseId, billId: bills[0].id, billMonth: months[0],
    paymentMethod: methods[channelCode], payerName: world.users.find(({ userId }) => userId === order.userId)?.nickName,
    billingPeriod: formatMonthRange(months[0], months.at(-1)),
    tradeNo: order.outTradeNo, paymentTime: payTime, totalAmount: order.amount,
  })
}

/** Closes earlier unpaid orders for the bills, so that nobody pays a bill twice. */
export function beginOrder(
  world: World, userId: string, bills: Bill[], amount: number, { coupon, prepaid = 0 }: Partial<Pick<Order, 'coupon' | 'prepaid'>> = {},
) {
  // Orders are looked up across users, because the bills and not the payer decide whether two
  // orders clash. One shared bill is enough.
  const orders = feeOrdersOf(world)
  const billIds = bills.map(({ id }) => id)
  const open = [...orders.values()].filter(earlier => earlier.payStatus === '1' && earlier.billIds.some(id => billIds.includes(id)))
  // This check covers the open orders before any of them is closed, so a refusal leaves them as
  // they were.
  if (open.some(({ outTradeNo }) => isPaymentPending(world, outTradeNo))) throw new Refusal('账单正在支付中，请稍后刷新查看')
  for (const earlier of open) {
    earlier.payStatus = '2'
    closeTrades(world, earlier.outTradeNo)
  }
  // Orders are not removed from the map, so the counter keeps growing and tells apart two orders
  // opened within the same second. The third order ends in 003.
  const outTradeNo = `W${dayjs().format('YYYYMMDDHHmmss')}${String(orders.size + 1).padStart(3, '0')}`
  const order: Order = { houseId: bills[0].houseId, billIds, outTradeNo, userId, amount, coupon, prepaid, payStatus: '1' }
  orders.set(outTradeNo, order)
  return order
}

export const payOrder = (world: World, order: Order, bills: Bill[], way: Record<string, string>, origin: string) => startPayment(world, {
  orderNo: order.outTradeNo, userId: order.userId, subject: `物业费 · ${bills.length}个月`, amount: order.amount,
  // The callbacks hold the stored order and bill objects, so a result that arrives later changes
  // what the status and list calls read.
  isPaid: () => order.payStatus === '3', onPaid: payment => settle(world, order, bills, payment),
  onFailed: () => void (order.payStatus = '2'),
}, way, origin) as { outTradeNo: string, payUrl?: string }

export function propertyFees({ world, get, post }: Sandbox) {
  addResidentMenus(world, '我的社区', [['物业缴费', 'coins', '/pagesSub/pfp/index']])
  couponsOf(world).push({
    id: '551', userId: '1', couponName: '物业费立减券', couponType: 'amount', couponTypeLabel: '立减券', faceValue: 20, minAmount: 100,
    useScope: feeScope, useScopeLabel: '限物业缴费', groupIds: ['fee'], sourceType: 'activity', expireTime: inDays(15),
  })

  get('/app/pfpHouseBill/summary', call => world.houses
    .filter(({ userId, communityId, approvalStatus }) =>
      userId === call.user.userId && approvalStatus === '1' && String(communityId) === call.query.communityId)
    .map(({ houseId, communityName, doorNumber }): PropertyFeeHouse => {
      // The amounts show what paying these unpaid bills together would cost. With three due, the
      // single discount field holds 4.5 + 10 = 14.5; with none due, the amounts are 0 and the
      // months empty.
      const due = billsOfHouse(world, call, houseId).filter(({ payStatus }) => payStatus === 0)
      const { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount, prepayDeductAmount } = priceOf(world, due)
      return {
        houseId, communityName, houseName: doorNumber, totalUnpaidAmount: originalAmount,
        // This call has only one field for both discounts.
        rangeOnceDiscountAmount: sumMoney([monthDiscountAmount, rangeOnceDiscountAmount]),
        prepayDeductAmount, minUnpaidMonth: due[0]?.billMonth ?? '', maxUnpaidMonth: due.at(-1)?.billMonth ?? '',
      }
    }))
  // The status arrives as text, so '0' is truthy and does select the unpaid bills. A numeric 0
  // would switch the filter off.
  get('/app/pfpHouseBill/list', call => pageOf(
    billsOfHouse(world, call, call.query.houseId)
      .filter(({ payStatus }) => !call.query.payStatus || payStatus === Number(call.query.payStatus))
      .map(({ lines: _lines, ...bill }) => bill),
    call.query,
  ))
  get('/app/pfpHouseBill/paymentRecordList', (call) => {
    // Called only for its refusal when the house isn't the caller's; the bills themselves aren't
    // needed.
    billsOfHouse(world, call, call.query.houseId)
    return pageOf(feePaymentsOf(world).filter(({ houseId }) => houseId === call.query.houseId), call.query)
  })
  // The request names no house, so the caller's bound houses are searched in turn. The period
  // covers the whole calendar month: a February bill in a leap year ends on the 29th.
  get('/app/pfpHouseBill/:id', (call) => {
    for (const house of world.houses.filter(house => house.userId === call.user.userId && isBound(house))) {
      const found = billsOfHouse(world, call, house.houseId).find(({ id }) => id === call.params.id)
      if (!found) continue
      const { lines: details, ...bill } = found
      const month = dayjs(`${bill.billMonth}-01`)
      return {
        ...bill, details, communityName: house.communityName, houseName: house.doorNumber,
        billPeriodStart: month.format('YYYY-MM-DD'), billPeriodEnd: month.endOf('month').format('YYYY-MM-DD'),
      }
    }
  })

  const orderPath = '/app/pfpPaymentRecord/order'
  post(`${orderPath}/payInfo`, call =>
    priceOf(world, findSelected(world, call, call.body), findCoupon(world, call.user.userId, call.body.couponId)))
  post(`${orderPath}/payInfo/coupon`, (call) => {
    const { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount } = priceOf(world, findSelected(world, call, call.body))
    // No scope is passed here, unlike in findCoupon, so coupons for other uses come back too, with
    // matched set to false.
    const coupons = usableCoupons(world, call.user.userId).map(({ useScope, ...coupon }) => ({ ...coupon, matched: useScope === feeScope }))
    return { originalAmount, monthDiscountAmount, rangeOnceDiscountAmount, coupons }
  })

  // The price is worked out again from the stored bills, and amounts aren't read from the request.
  // Bills and coupon are checked before beginOrder, because that call closes earlier orders.
  post(orderPath, (call) => {
    const { houseId, billIds, payMethod, userCouponId } = call.body as PropertyFeeOrderRequest
    const bills = findSelected(world, call, { houseId, billIds })
    const coupon = findCoupon(world, call.user.userId, userCouponId)
    const { totalAmount, prepayDeductAmount: prepaid } = priceOf(world, bills, coupon)
    const order = beginOrder(world, call.user.userId, bills, totalAmount, { coupon, prepaid })
    // The channel code comes after the spread, so the chosen payment method overrides a
    // channelCode in the query.
    const { payUrl, ...started } = payOrder(world, order, bills, { ...call.query, channelCode: payMethod.toUpperCase() }, call.origin)
    return { ...started, paymentUrl: payUrl }
  })
  get('/app/pfpPaymentRecord/status', ({ user, query }) => {
    // If the provider has its own number for the payment, the app sends that number, and not the order's.
    const orderNo = tradesOf(world).get(query.outTradeNo)?.payable.orderNo ?? query.outTradeNo
    const order = feeOrdersOf(world).get(orderNo)
    // A missing order yields undefined here, so it gets the same refusal as another user's order.
    if (order?.userId !== user.userId) throw new Refusal('缴费记录不存在')
    return { payStatus: order.payStatus, outTradeNo: order.outTradeNo }
  })
}
