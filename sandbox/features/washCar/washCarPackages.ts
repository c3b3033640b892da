/*
 * Sells wash packages and lets their owners spend the uses on machines. An order copies the
 * offer's counts, becomes usable once paid, and then loses one indoor or outdoor use per started
 * wash. The wash itself is handed to `startWash`, along with a function that restores the use if
 * the machine fails. Coupons are checked when the order is made and marked used only on payment.
 */
import dayjs from 'dayjs'
import type { WashCarPackage, WashCarPackageOrder } from '../../../src/features/washCar/api/washCar.ts'
import { pageOfUserRecords, pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'
import { checkCoupon, usableCoupons } from '../../ground/coupons.ts'
import { startPayment, type Payment } from '../../ground/payments.ts'
import { countFrom } from '../../ground/records.ts'
import { findMachine } from './washCarMachines.ts'
import { startWash } from './washCarOrders.ts'

/**
 * The comma and space matter: `startByPackage` splits the device list on exactly that.
 */
const outdoor = { outdoorDeviceNames: 'B1 洗车区 1、2 号位，南门停车场', outdoorDevices: '100001, 100002, 100003' }
const indoor = { indoorDeviceNames: 'B1 自助工位 1、2', indoorDevices: '200001, 200002' }
const packages: (WashCarPackage & { salePrice: number, outdoorDevices?: string, indoorDevices?: string })[] = [
  { id: '1', packageName: '外观 5 次卡', salePrice: 60, outdoorTimes: 5, indoorTimes: 0, ...outdoor },
  { id: '2', packageName: '内外 10 次卡', salePrice: 108, outdoorTimes: 6, indoorTimes: 4, ...outdoor, ...indoor },
  { id: '3', packageName: '自助工位 3 次卡', salePrice: 24, outdoorTimes: 0, indoorTimes: 3, ...indoor },
]

type StoredPackage = WashCarPackageOrder & { userId: string, payStatus: string, payAmount: number, couponId?: string }

/**
 * Each order gets its own counts, with the remaining uses equal to the totals at first, so
 * spending them leaves the offer untouched.
 */
const copyOffer = ({ packageName, outdoorTimes, indoorTimes, outdoorDevices, indoorDevices }: typeof packages[number]) => ({
  packageName, outdoorTotalTimes: outdoorTimes, outdoorRemainTimes: outdoorTimes, indoorTotalTimes: indoorTimes,
  indoorRemainTimes: indoorTimes,
  outdoorDevices, indoorDevices,
})

/**
 * The example order is offer 2 with 4 of 6 outdoor and 3 of 4 indoor uses left. The remaining
 * counts must come after the spread, or the full ones would replace them.
 */
export const washPackagesOf = perWorld((): StoredPackage[] => {
  const bought = dayjs().subtract(11, 'day').hour(18)
  return [{
    ...copyOffer(packages[1]), id: '901', userId: '1', orderNo: `WP${bought.format('YYYYMMDDHHmmss')}`, payStatus: '1', payAmount: 108,
    payTime: bought.format('YYYY-MM-DD HH:mm:ss'), outdoorRemainTimes: 4, indoorRemainTimes: 3,
  }]
})

/**
 * Starts after 901, the id of the example order.
 */
const nextNumber = countFrom(902)

export function washCarPackages({ world, get, post }: Sandbox) {
  const base = '/app/serviceWashCarPackageOrder'
  get('/app/serviceWashCarPackage/list', ({ query }) => pageOf(packages, query))
  get(`${base}/list`, call => pageOfUserRecords(washPackagesOf(world), call, 'payStatus'))
  get(`${base}/queryByOrderNo`, ({ user, query }) =>
    washPackagesOf(world).find(({ userId, orderNo }) => userId === user.userId && orderNo === query.orderNo))

  // Searches only the coupons this user can still use, so one that was spent in the meantime isn't
  // found.
  const findCoupon = (userId: string, couponId: unknown) => usableCoupons(world, userId, '6').find(({ id }) => id === String(couponId))
  // Runs both after a payment and directly for a free order, so the coupon is marked used either
  // way.
  function markPaid(order: StoredPackage, { payTime }: Payment) {
    const coupon = findCoupon(order.userId, order.couponId)
    if (coupon) coupon.used = true
    Object.assign(order, { payStatus: '1', payTime })
  }

  post(`${base}/order/create`, ({ user, body: { packageId, userCouponId } }) => {
    const offer = packages.find(({ id }) => id === String(packageId))
    if (!offer) throw new Refusal('套餐不存在或已下架')
    // The app sends 0 if no coupon was chosen.
    const hasCoupon = Number(userCouponId) !== 0
    // The values 0, `'0'`, null and an empty string all become 0 and mean no coupon. Any other
    // value must match a usable coupon, or the order is refused.
    const coupon = hasCoupon ? findCoupon(user.userId, userCouponId) : undefined
    if (hasCoupon && !coupon) throw new Refusal('优惠券不可用')
    const payAmount = Math.round((offer.salePrice - (coupon ? checkCoupon(coupon, offer.salePrice, '').discountAmount! : 0)) * 100) / 100
    const number = nextNumber(world)
    const order: StoredPackage = {
      ...copyOffer(offer), id: String(number), userId: user.userId,
      orderNo: `WP${dayjs().format('YYYYMMDDHHmmss')}${number}`, payStatus: '0', payAmount, couponId: coupon?.id,
    }
    washPackagesOf(world).unshift(order)
    // A discount that covers the whole price leaves nothing to pay online, so the order is paid at
    // once and the answer says `ZERO`.
    if (!payAmount) markPaid(order, { payChannel: '2', channelCode: 'ZERO', payTime: dayjs().format('YYYY-MM-DD HH:mm:ss') })
    return { orderId: order.id, payableMoney: payAmount, payRoute: payAmount ? 'ONLINE' : 'ZERO', needOnlinePay: payAmount > 0 }
  })

  post(`${base}/pay`, ({ user, body, origin }) => {
    const order = washPackagesOf(world).find(({ userId, id }) => userId === user.userId && id === String(body.orderId))
    if (!order) throw new Refusal('订单不存在')
    // Two unpaid orders can name the same coupon. Paying one uses it up, and the other is then
    // refused here instead of keeping its discount.
    if (order.couponId && order.payStatus === '0' && !findCoupon(user.userId, order.couponId)) throw new Refusal('优惠券已使用，请重新下单')
    return startPayment(world, {
      orderNo: order.orderNo, userId: user.userId, subject: order.packageName!, amount: order.payAmount,
      isPaid: () => order.payStatus !== '0', onPaid: payment => markPaid(order, payment),
    }, body, origin)
  })

  post('/app/serviceWashCarOrder/order/startByPackage', (call) => {
    const { packageOrderId, machineno } = call.body
    const order = washPackagesOf(world).find(({ userId, id }) => userId === call.user.userId && id === String(packageOrderId))
    // An unknown machine counts as outdoor here, but the device list below then refuses it.
    const isIndoor = findMachine(world, machineno)?.type === '1'
    const devices = isIndoor ? order?.indoorDevices : order?.outdoorDevices
    const usesField = isIndoor ? 'indoorRemainTimes' : 'outdoorRemainTimes'
    // Also covers an order that wasn't found, since its status is then undefined. The lines above
    // use `?.` for the same reason.
    if (order?.payStatus !== '1') throw new Refusal('套餐不存在')
    // Compares whole numbers from the split list, so part of a machine number doesn't match.
    if (!devices?.split(', ').includes(String(machineno))) throw new Refusal('该设备不在套餐使用范围内')
    if (!order[usesField]) throw new Refusal('剩余次数不足')
    const { orderNo } = startWash(world, call, () => void order[usesField]!++)
    // Comes after `startWash`, which throws if the machine is busy, so a refused start costs no
    // use. On machine 100003 the outdoor count goes from 4 to 3 and returns to 4 when the wash
    // fails.
    order[usesField]--
    return { orderNo }
  })
}
