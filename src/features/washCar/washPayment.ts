/** An order is paid by its id, but loaded by its number. */
import { payChannels, type PayWay } from '@/api/payWay'
import { getStorage, setStorage } from '@/platform/storage'
import { closed, open, paid, type PaymentState } from '@/services/payment/answers'
import { defineOrderPayment, showPaidToast } from '@/services/payment/definePayment'
import { paymentsFor } from '@/services/payment/ledger'
import { refusedOrders } from '@/services/payment/refusedOrders'
import { homeAddress } from '@/services/payment/results'
import { store } from '@/store'
import { userKey } from '@/store/userKey'
import {
  getWashCarOrder, getWashCarPackageOrder, listWashCarPackageOrders, payWashCarOrder, payWashCarPackageOrder, washStates,
  writeOffWashCoupon, type UsedCoupon, type WashCarOrder,
} from './api/washCar'
import { isEnded, isFailedOrCancelled, isPaidWash, startingPage, type WashRun } from './washes'

/**
 * What a payment carries besides its number and amount: enough to build the starting page and to
 * report the coupon.
 */
interface PaidWash extends Omit<WashRun, 'orderNo'> {
  coupon?: UsedCoupon
}

/**
 * An order that can't be loaded doesn't count as failed, so its coupon is still reported. Only a
 * failed or cancelled wash gives true.
 */
async function hasFailed({ orderNo }: UsedCoupon) {
  const order = orderNo && await getWashCarOrder(orderNo, { quiet: true }).catch(() => undefined)
  return Boolean(order && isEnded(order) && !isPaidWash(order))
}

/** Reports used coupons that the server lists as unused, and returns their ids. */
export async function spendWashCoupons(used: UsedCoupon[], isListed = (_id: string) => true) {
  const key = userKey('spentWashCoupons')
  // Read anew each time, because other calls may change the stored list while this one waits for
  // the server.
  const read = () => getStorage<UsedCoupon[]>(key) || []
  // Stored before anything is sent, so a later call can finish what this one couldn't. Only the
  // last ten entries are kept; an eleventh pushes out the oldest.
  setStorage(key, [...read(), ...used].slice(-10))
  const spent: string[] = []
  for (const coupon of read()) {
    const mustReport = isListed(coupon.couponId) && !await hasFailed(coupon)
    // The id is returned even if the report below fails, so the caller knows that the coupon is
    // spent.
    if (mustReport) spent.push(coupon.couponId)
    // An entry is done if it needs no report, because the coupon isn't listed or its wash failed,
    // or if the report succeeds. A failed report leaves it for the next call.
    const isDone = !mustReport || await writeOffWashCoupon(coupon).then(() => true, () => false)
    if (isDone) setStorage(key, read().filter(({ couponId }) => couponId !== coupon.couponId))
  }
  return spent
}

/** If a failed or cancelled wash has a payment time, the user has paid for it. */
export function readWash(order: Pick<WashCarOrder, 'payStatus' | 'payTime'>): PaymentState {
  const { payTime } = order
  // So a failed wash with a payment time is paid, and the same wash without one is closed.
  if (isPaidWash(order) || (isFailedOrCancelled(order) && payTime)) return paid(payTime)
  return isFailedOrCancelled(order) ? closed() : open
}

export async function queryWash({ number }: { number: string }) {
  const order = await getWashCarOrder(number, { quiet: true })
  return order && readWash(order)
}

export async function findUnreportedCoupons() {
  // The colon in the prefix keeps out the payments for packages, which begin with
  // `wash-car-package`.
  const coupons = await Promise.all(paymentsFor('wash-car:').map(async ({ number = '', extra = {} }) => {
    const { coupon } = extra as unknown as PaidWash
    // Payments without a coupon cause no request, and an order that fails to load is skipped
    // without stopping the others.
    const order = coupon && await getWashCarOrder(number, { quiet: true }).catch(() => undefined)
    // The empty array disappears in `flat`, so the result holds only coupons of washes that were
    // paid.
    return order && isPaidWash(order) ? coupon! : []
  }))
  return coupons.flat()
}

/**
 * Without a channel the payment counts as online, and an empty channel code is left out of the
 * request.
 */
const wayOf = ({ payChannel = payChannels.online, channelCode }: PayWay) => ({ payChannel, ...(channelCode && { channelCode }) })

/**
 * Washes and packages are kept apart, so the refusals of one kind don't mix with those of the
 * other.
 */
export const refusedWashes = refusedOrders('wash')
export const refusedPackages = refusedOrders('package')

export const useWashPayment = defineOrderPayment<{ id: string, subject: string }>('wash-car', {
  scene: 'washCar',
  webviewTitle: '洗车支付',
  subtitle: '请选择洗车支付方式',
  pay: ({ id }, way, code) => refusedWashes.recordResult(id, payWashCarOrder({ orderId: id, ...wayOf(way) }, code)),
  queryOrder: queryWash,
  // The number comes last, so it is that of the payment whatever the extra data says, while an
  // amount in the extra data would win over the payment's.
  successPage: ({ number, amount, extra }) => startingPage({ amount, ...extra as unknown as PaidWash, orderNo: number }),
  onPaid({ extra }) {
    const { coupon } = extra as unknown as PaidWash
    // Not waited for, so the report doesn't hold up the way to the next page. If it fails, the
    // stored entry remains for a later call.
    if (coupon) void spendWashCoupons([coupon])
  },
  resultActions: orderNo => ({
    primaryAction: `/pagesSub/washCar/orderDetail?orderNo=${encodeURIComponent(orderNo)}`, secondaryAction: homeAddress,
  }),
})

/**
 * Keeps both the id and the number of the order: `hasFailed` needs the number to look the wash up
 * before the coupon is reported.
 */
export const createUsedCoupon = (couponId: string, usedOrderId: string, orderNo: string): UsedCoupon =>
  ({ couponId, usedOrderId, orderNo, phonenumber: store.userInfo.phonenumber?.trim() ?? '' })

/** The server doesn't say whether a payment has failed. */
export async function queryWashPackage({ number }: { number: string }) {
  const order = await getWashCarPackageOrder(number, { quiet: true })
  return order && (order.payStatus === washStates.paid ? paid(order.payTime) : open)
}

const myPackages = '/pagesSub/washCar/packageOrder'

export const useWashPackagePayment = defineOrderPayment<{ id: string, subject: string }>('wash-car-package', {
  scene: 'washCar',
  webviewTitle: '套餐购买',
  subtitle: '请选择套餐支付方式',
  pay: ({ id }, way, code) =>
    refusedPackages.recordResult(id, payWashCarPackageOrder({ orderId: id, ...wayOf(way), ...(code && { code }) })),
  queryOrder: queryWashPackage,
  // Finds possible orders by the package's name among the first 20. Several may share a name, so
  // each is returned with its number and whether it is paid.
  async listOrders({ extra }) {
    const { rows } = await listWashCarPackageOrders({ pageNum: 1, pageSize: 20 }, { quiet: true })
    return rows.filter(({ packageName }) => packageName === extra?.packageName)
      .map(({ orderNo, payStatus }) => ({ number: orderNo, isPaid: payStatus === washStates.paid }))
  },
  successPage: () => myPackages,
  toastSuccess: showPaidToast,
  // The order's number isn't used here, as all three ways lead to pages that need no single order.
  resultActions: () => ({
    primaryAction: myPackages, secondaryAction: homeAddress, retryAction: '/pagesSub/washCar/packageOrderBuyDetail',
  }),
})
