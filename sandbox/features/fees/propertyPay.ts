/** The older calls for property fees, where users pay on a web page. */
import dayjs from 'dayjs'
import type { PropertyPayBill, PropertyPayHouse, PropertyPayRecord } from '../../../src/features/fees/api/propertyPay.ts'
import { sumMoney } from '../../../src/utils/money.ts'
import { Refusal, type Call, type Sandbox } from '../../http.ts'
import { isBound } from '../houses/houseBindings.ts'
import { beginOrder, billsOfHouse, feeOrdersOf, feePaymentsOf, payOrder, type Bill } from './propertyFees.ts'

/**
 * Partial payment doesn't exist here: the paid amount is either 0 or the full payable amount.
 */
function describe({ id, billMonth, payableAmount, payStatus, lines }: Bill, houseName: string): PropertyPayBill {
  // Relies on the line order set in createBills: service fee, shared utilities, lift. The amounts
  // are those after the line's discount, so 208 less 6 shows as 202.
  const [propertyFee, waterFee, facilityFee] = lines.map(line => line.payableAmount)
  const month = dayjs(`${billMonth}-01`)
  return {
    id, billId: id, houseName, month: billMonth, unpaidAmount: payableAmount, totalAmount: payableAmount,
    paidAmount: payStatus === 0 ? 0 : payableAmount,
    billingPeriodStart: month.format('YYYY-MM-DD'), billingPeriodEnd: month.endOf('month').format('YYYY-MM-DD'),
    propertyFee, waterFee, facilityFee,
  }
}

export function propertyPay({ world, get, post }: Sandbox) {
  const base = '/app/propertyPay'
  const housesOf = ({ user }: Call) => world.houses.filter(house => house.userId === user.userId && isBound(house))
  const isDue = ({ payStatus }: Bill) => payStatus === 0

  // These requests carry a bill id but no house, so the caller's bound houses are searched. The
  // door number is returned along with the bill because the bill doesn't hold it.
  function findBill(call: Call, id: unknown) {
    for (const { houseId, doorNumber } of housesOf(call)) {
      const bill = billsOfHouse(world, call, houseId).find(bill => bill.id === String(id))
      if (bill) return { bill, doorNumber }
    }
    throw new Refusal('账单不存在')
  }
  function findOrder({ user }: Call, id: string) {
    const order = feeOrdersOf(world).get(id)
    if (order?.userId !== user.userId) throw new Refusal('缴费记录不存在')
    return order
  }

  get(`${base}/myHouses`, call => housesOf(call).map(({ houseId, communityName, doorNumber }): PropertyPayHouse => {
    const due = billsOfHouse(world, call, houseId).filter(isDue)
    // Bills are stored oldest first, so the last unpaid one is the latest. With nothing due this
    // is undefined, and so is latestUnpaidBill.
    const latest = due.at(-1)
    return {
      houseId, communityName, houseName: doorNumber, totalUnpaidAmount: sumMoney(due.map(({ payableAmount }) => payableAmount)),
      latestUnpaidBill: latest && describe(latest, doorNumber),
    }
  }))
  get(`${base}/unpaidBills`, call => billsOfHouse(world, call, call.query.houseId)
    .filter(bill => isDue(bill) && bill.billMonth.startsWith(call.query.year)).map(bill => describe(bill, '')))
  get(`${base}/billDetail`, (call) => {
    const { bill, doorNumber } = findBill(call, call.query.billId)
    return describe(bill, doorNumber)
  })
  // Opens the order without starting a payment. The returned number is what the app sends back as
  // orderId to the pay call.
  post(`${base}/cratePayRecord`, (call) => {
    const bills: Bill[] = call.body.billIds.map((id: unknown) => findBill(call, id).bill)
    // The length has its own test because every() is true for an empty list, and beginOrder reads
    // the first bill.
    if (!bills.length || !bills.every(isDue)) throw new Refusal('账单已缴清，请刷新后重试')
    // Charges the plain sum of the bills: monthly discounts, coupons and prepaid money belong to
    // the newer calls.
    return beginOrder(world, call.user.userId, bills, sumMoney(bills.map(({ payableAmount }) => payableAmount))).outTradeNo
  })
  get(`${base}/pay`, (call) => {
    const order = findOrder(call, call.query.orderId)
    // An order gets this status when its payment fails or when a later order takes over one of its
    // bills.
    if (order.payStatus === '2') throw new Refusal('缴费记录已关闭，请重新选择账单')
    const { payUrl = '' } = payOrder(world, order, order.billIds.map(id => findBill(call, id).bill), call.query, call.origin)
    // The payment start gives either JSON text or a web address, depending on the case. Both carry
    // reqsn, which is all that the cashier page address built below needs.
    const reqsn = payUrl.startsWith('{') ? JSON.parse(payUrl).reqsn : new URL(payUrl).searchParams.get('reqsn')
    return `${call.origin}/allinpay/cashier?reqsn=${reqsn}`
  })
  // Each payment becomes an entry of its own with a single record, even when two fall in the same
  // month. The order is that of the store, latest payment first.
  get(`${base}/list`, ({ user }) => feePaymentsOf(world)
    .filter(({ houseId }) => world.houses.some(house => house.houseId === houseId && house.userId === user.userId))
    .map(({ billMonth = '', totalAmount = 0, payerName = '', tradeNo = '', paymentTime = '' }): PropertyPayRecord =>
      ({ month: billMonth, paymentRecords: [{ amount: totalAmount, payerName, transactionNo: tradeNo, paymentTime }] })))
  get(`${base}/:id`, (call) => {
    const { outTradeNo, payStatus } = findOrder(call, call.params.id)
    return { id: outTradeNo, payStatus }
  })
}
