/** How car washes and packages of them are paid. The service asks for both by the order's number, and pays them by its id. */
import type { PayWay } from '@/api/payWay'
import { getStorage, setStorage } from '@/platform/storage'
import { closed, open, paid, type PaymentState } from '@/services/payment/answers'
import { defineOrderPayment, sayPaid } from '@/services/payment/definePayment'
import { paymentsFor } from '@/services/payment/ledger'
import { refusedOrders } from '@/services/payment/refusedOrders'
import { homeAddress } from '@/services/payment/results'
import { store } from '@/store'
import { ownKey } from '@/store/ownKey'
import {
  getWashCarOrder, getWashCarPackageOrder, listWashCarPackageOrders, payWashCarOrder, payWashCarPackageOrder, writeOffWashCoupon,
  type UsedCoupon, type WashCarOrder,
} from './api/washCar'
import { isEnded, isPaidWash, startingPage, type WashRun } from './washes'

/** What a wash's payment carries to its end. */
interface PaidWash extends Omit<WashRun, 'orderNo'> {
  coupon?: UsedCoupon
}

/** What a machine has broken off costs no coupon, however late anybody hears of its payment. */
async function isBrokenOff({ orderNo }: UsedCoupon) {
  const order = orderNo && await getWashCarOrder(orderNo, { quiet: true }).catch(() => undefined)
  return Boolean(order && isEnded(order) && !isPaidWash(order))
}

/**
 * Takes away the coupons of paid washes: never before, since who doesn't pay keeps theirs. What the service hasn't taken, and
 * still lists, is told again before coupons are chosen the next time. Answers those that are spent all the same.
 */
export async function spendWashCoupons(used: UsedCoupon[], isListed = (_id: string) => true) {
  const key = ownKey('spentWashCoupons')
  const read = () => getStorage<UsedCoupon[]>(key) || []
  setStorage(key, [...read(), ...used].slice(-10))
  const spent: string[] = []
  for (const coupon of read()) {
    const isOver = !isListed(coupon.couponId) || await isBrokenOff(coupon)
    if (!isOver) spent.push(coupon.couponId)
    const isSettled = isOver || await writeOffWashCoupon(coupon).then(() => true, () => false)
    if (isSettled) setStorage(key, read().filter(({ couponId }) => couponId !== coupon.couponId))
  }
  return spent
}

/** A wash that the machine didn't finish has been paid all the same. */
export function readWash({ payStatus = '', payTime }: Pick<WashCarOrder, 'payStatus' | 'payTime'>): PaymentState {
  const isOver = ['4', '9'].includes(payStatus)
  if (['1', '2', '3'].includes(payStatus) || (isOver && payTime)) return paid(payTime)
  return isOver ? closed() : open
}

export async function queryWash({ outTradeNo }: { outTradeNo: string }) {
  const order = await getWashCarOrder(outTradeNo, { quiet: true })
  return order && readWash(order)
}

/** Those of washes that were paid in another app, whose user has never come back to the page that tells of it. */
export async function findUntoldCoupons() {
  const coupons = await Promise.all(paymentsFor('wash-car:').map(async ({ number = '', extra = {} }) => {
    const { coupon } = extra as unknown as PaidWash
    const order = coupon && await getWashCarOrder(number, { quiet: true }).catch(() => undefined)
    return order && isPaidWash(order) ? coupon! : []
  }))
  return coupons.flat()
}

/** Only an online payment has a channel. */
const wayOf = ({ payChannel = 1, channelCode }: PayWay) => ({ payChannel, ...(channelCode && { channelCode }) })

export const refusedWashes = refusedOrders('wash')
export const refusedPackages = refusedOrders('package')

/** A wash goes by its machine: another coupon makes another order of it. */
export const useWashPayment = defineOrderPayment<{ id: string, subject: string }>('wash-car', {
  scene: 'washCar',
  webviewTitle: '洗车支付',
  subtitle: '请选择洗车支付方式',
  pay: ({ id }, way, code) => refusedWashes.note(id, payWashCarOrder({ orderId: id, ...wayOf(way) }, code)),
  queryOrder: queryWash,
  successPage: ({ outTradeNo, extra }) => startingPage({ ...extra as unknown as PaidWash, orderNo: outTradeNo }),
  onPaid({ extra }) {
    const { coupon } = extra as unknown as PaidWash
    if (coupon) void spendWashCoupons([coupon])
  },
  resultActions: orderNo => ({
    primaryAction: `/pagesSub/washCar/orderDetail?orderNo=${encodeURIComponent(orderNo)}`, secondaryAction: homeAddress,
  }),
})

/** The coupon that a wash was bought with, as the service wants to hear of it. */
export const usedCoupon = (couponId: string, usedOrderId: string, orderNo: string): UsedCoupon =>
  ({ couponId, usedOrderId, orderNo, phonenumber: store.userInfo.phonenumber?.trim() ?? '' })

/** It is paid or open, and never says that a payment has failed. */
export async function queryWashPackage({ outTradeNo }: { outTradeNo: string }) {
  const order = await getWashCarPackageOrder(outTradeNo, { quiet: true })
  return order && (order.payStatus === '1' ? paid(order.payTime) : open)
}

const myPackages = '/pagesSub/washCar/packageOrder'

export const useWashPackagePayment = defineOrderPayment<{ id: string, subject: string }>('wash-car-package', {
  scene: 'washCar',
  webviewTitle: '套餐购买',
  subtitle: '请选择套餐支付方式',
  pay: ({ id }, way, code) => refusedPackages.note(id, payWashCarPackageOrder({ orderId: id, ...wayOf(way), ...(code && { code }) })),
  queryOrder: queryWashPackage,
  async listOrders({ extra }) {
    const { rows } = await listWashCarPackageOrders({ pageNum: 1, pageSize: 20 }, { quiet: true })
    return rows.filter(({ packageName }) => packageName === extra?.packageName)
      .map(({ orderNo, payStatus }) => ({ number: orderNo, isPaid: payStatus === '1' }))
  },
  successPage: () => myPackages,
  onPaid: sayPaid,
  resultActions: () => ({
    primaryAction: myPackages, secondaryAction: homeAddress, retryAction: '/pagesSub/washCar/packageOrderBuyDetail',
  }),
})
