/*
 * Runs single washes from order to finish, including payment, machine status, messages and
 * refunds. No timer is set per wash: `ordersNow` compares the payment time with the clock and
 * brings orders and machines up to date, so code that depends on their current state must call it
 * first. Washes from a package enter through `startWash` and then take the same path, but give
 * back a use instead of money when they fail.
 */
import dayjs from 'dayjs'
import type { WashCarOrder } from '../../../src/features/washCar/api/washCar.ts'
import { pageOfUserRecords, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { couponsOf, checkCoupon, usableCoupons } from '../../ground/coupons.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { sendMessage } from '../../ground/messages.ts'
import { startPayment, type Payment } from '../../ground/payments.ts'
import { timedUpdatesOf } from '../../ground/phones.ts'
import { countFrom } from '../../ground/records.ts'
import { changeBalance } from '../payment/wallet.ts'
import { breaksDown, findMachine, machinesOf } from './washCarMachines.ts'

/**
 * `paidAt` is set when a wash is started here. The example orders lack it, so `ordersNow` passes
 * over them and their status stays as written.
 */
type StoredWashCarOrder = WashCarOrder & {
  userId: string
  payStatus: string
  amount: number
  machineno: string
  couponId?: string
  paidAt?: number
  /** Only a wash from a package has this function. */
  giveUseBack?: () => void
}

/** `start` is the time from the payment to the start of the machine, in ms. */
export const washTimesOf = perWorld(() => ({ start: 3000, run: 20000 }))

const timeFormat = 'YYYY-MM-DD HH:mm:ss'
const past: [daysAgo: number, payStatus: string, machineType: string, machineno: string, amount: number][] = [
  [2, '3', '1', '200001', 10], [5, '0', '0', '100001', 25], [6, '3', '1', '200001', 10], [13, '4', '0', '100003', 15],
  [27, '3', '0', '100001', 15],
]

/**
 * Ids run down from 7005 to 7001, so the newest order comes first, as it does when `addOrder` puts
 * new ones at the front.
 */
export const washCarOrdersOf = perWorld((): StoredWashCarOrder[] => past.map((
  [daysAgo, payStatus, machineType, machineno, amount], index,
) => {
  const created = dayjs().subtract(daysAgo, 'day').hour(8).minute(12 + index * 9).second(5)
  // For the unpaid order this is `false`, and spreading `false` adds no fields.
  const paid = payStatus !== '0' && {
    payType: '2', payTime: created.add(20, 'second').format(timeFormat), finishTime: created.add(6, 'minute').format(timeFormat),
    transacaCode: `T${created.format('YYYYMMDDHHmmss')}`,
  }
  return {
    id: String(7005 - index), userId: '1', orderNo: `WC${created.format('YYYYMMDDHHmmss')}`, payStatus, machineType, machineno, amount,
    washCarType: machineType === '1' ? '' : '0', runTime: machineType === '1' ? 20 : 5, userName: '王晓梅',
    createTime: created.format(timeFormat),
    ...paid,
  }
}))

/**
 * `time` is the moment the wash was due to end, which may lie well before the call that notices
 * it. The new status, 3 or 4, also keeps `ordersNow` from ending the same order twice, which would
 * repeat the message and the refund.
 */
function endWash(world: World, order: StoredWashCarOrder, time: number) {
  const machine = findMachine(world, order.machineno)!
  machine.status = 'completed'
  const isDone = !breaksDown(order)
  Object.assign(order, { payStatus: isDone ? '3' : '4', finishTime: dayjs(time).format(timeFormat) })
  const { userId, orderNo, amount, payType } = order
  sendMessage(world, userId, {
    title: isDone ? '洗车已完成' : '洗车未完成', path: `/pagesSub/washCar/orderDetail?orderNo=${orderNo}`,
    content: isDone ? '请尽快将车辆驶离洗车位。' : `设备中途停止，${order.giveUseBack ? '本次使用已退回套餐' : '款项将退回'}。`,
  })
  if (isDone) return
  order.giveUseBack?.()
  // A package wash has amount 0, so it gets its use back above and no money here.
  if (payType === '2' && amount) changeBalance(world, userId, 'refund', '自助洗车 · 退款', amount)
}

/**
 * With the default times a wash outdoors runs from 3 s to 23 s after payment, and on the machine
 * that breaks down only to 13 s. An indoor wash lasts its real `runTime`, so 20 minutes are
 * 1,200,000 ms.
 */
function ordersNow(world: World) {
  const { start, run } = washTimesOf(world)
  for (const order of washCarOrdersOf(world)) {
    if (!order.paidAt || !['1', '2'].includes(order.payStatus)) continue
    const startTime = order.paidAt + start
    const length = order.machineType === '1' ? Number(order.runTime) * 60000 : run
    const endTime = startTime + (breaksDown(order) ? length / 2 : length)
    if (Date.now() < startTime) continue
    // Running is set even if the end has passed as well, so one late call can take an order from
    // paid through running to ended.
    order.payStatus = '2'
    findMachine(world, order.machineno)!.status = 'running'
    if (Date.now() >= endTime) endWash(world, order, endTime)
  }
  return washCarOrdersOf(world)
}

/**
 * The machine leaves its free state at once, before the start delay is over, so nobody else can
 * order it in between. `paidAt` is what lets `ordersNow` move the order on.
 */
function startPaidWash(world: World, order: StoredWashCarOrder, { payChannel, payTime }: Payment) {
  findMachine(world, order.machineno)!.status = 'starting'
  Object.assign(order, { payStatus: '1', payType: payChannel, payTime, paidAt: Date.now(), transacaCode: `T${order.orderNo.slice(2)}` })
}

/**
 * Orders are brought up to date first, since a wash whose time is over would otherwise still block
 * its machine. `completed` counts as free, and lower case lets `Ready` pass.
 */
function findFreeMachine(world: World, machineno: unknown) {
  ordersNow(world)
  const machine = findMachine(world, machineno)
  if (!machine) throw new Refusal('设备不存在')
  if (!['ready', 'completed'].includes(machine.status!.toLowerCase())) throw new Refusal('设备使用中，请稍后再试')
  return machine
}

/**
 * Continues after 7005, the highest id among the example orders.
 */
const nextNumber = countFrom(7006)

/**
 * The number at the end of `orderNo` keeps two orders made in the same second apart.
 */
function addOrder(
  world: World, { user }: Call, wash: Pick<StoredWashCarOrder, 'machineno' | 'machineType' | 'washCarType' | 'runTime' | 'amount'>,
) {
  const number = nextNumber(world)
  const order: StoredWashCarOrder = {
    ...wash, id: String(number), userId: user.userId, userName: user.nickName, payStatus: '0',
    orderNo: `WC${dayjs().format('YYYYMMDDHHmmss')}${number}`, createTime: dayjs().format(timeFormat),
  }
  washCarOrdersOf(world).unshift(order)
  return order
}

/**
 * Throws before an order is added if the machine is missing or busy, so the caller can take off a
 * use after this returns. The amount of 0 stands for a wash already covered by the package.
 */
export function startWash(world: World, call: Call, giveUseBack: () => void) {
  const { machineno, type, runTime } = findFreeMachine(world, call.body.machineno)
  const order = addOrder(world, call, { machineno, machineType: type, washCarType: '', runTime, amount: 0 })
  order.giveUseBack = giveUseBack
  startPaidWash(world, order, { payChannel: '2', channelCode: 'ZERO', payTime: dayjs().format(timeFormat) })
  return order
}

export function washCarOrders({ world, get, post }: Sandbox) {
  Object.assign(dictionariesOf(world), {
    service_wash_car_order_status: { 0: '待付款', 1: '已支付', 2: '运行中', 3: '已完成', 4: '失败', 9: '已取消' },
  })
  timedUpdatesOf(world).add(() => ordersNow(world))
  const base = '/app/serviceWashCarOrder'

  // The comma runs the update first and then gives the machines, so both device routes show the
  // current status.
  const machinesNow = () => (ordersNow(world), machinesOf(world))
  get('/app/serviceWashCarDevice/queryWashCarDeviceByMachineno', ({ query }) =>
    machinesNow().find(({ machineno }) => machineno === query.machineno))
  get('/biz/serviceWashCarDevice/:id', ({ params }) => machinesNow().find(({ id }) => id === params.id))

  get(`${base}/list`, call => pageOfUserRecords(ordersNow(world), call, 'payStatus'))
  get(`${base}/queryByOrderNo`, ({ user, query }) =>
    ordersNow(world).find(({ userId, orderNo }) => userId === user.userId && orderNo === query.orderNo))

  post(`${base}/order/create`, (call) => {
    const { machineno, washCarType, userCouponId, amount } = call.body
    const { type, runTime, unitPrice, comboWashAmount } = findFreeMachine(world, machineno)
    // Only an outdoor machine with `washCarType` 1 uses the combo price, such as 25 instead of 15.
    // Indoor machines have no combo price and use the unit price.
    const price = type !== '1' && washCarType === '1' ? comboWashAmount : unitPrice
    if (price === undefined || price === null) throw new Refusal('该设备未设置价格')
    const coupon = userCouponId ? usableCoupons(world, call.user.userId, '6').find(({ id }) => id === String(userCouponId)) : undefined
    if (userCouponId && !coupon) throw new Refusal('优惠券不可用')
    // Rounds to whole cents, since subtracting decimals can leave tiny remainders that would make
    // the comparison with the app's amount fail.
    const due = Math.round((Number(price) - (coupon ? checkCoupon(coupon, Number(price), '').discountAmount! : 0)) * 100) / 100
    if (due !== Number(amount)) throw new Refusal('价格已变化，请刷新后重试')
    const order = addOrder(world, call, { machineno, machineType: type, washCarType, runTime, amount: due })
    // The coupon is only noted here. It becomes used through the `statusInner` call, once the
    // order is paid.
    order.couponId = coupon?.id
    // With nothing left to pay the wash starts now, so the answer below already has status 1.
    if (!due) startPaidWash(world, order, { payChannel: '2', channelCode: 'ZERO', payTime: dayjs().format(timeFormat) })
    return { id: order.id, orderNo: order.orderNo, payStatus: order.payStatus }
  })

  post(`${base}/pay`, ({ user, query, body, origin }) => {
    const order = ordersNow(world).find(({ userId, id }) => userId === user.userId && id === String(body.orderId))
    if (!order) throw new Refusal('订单不存在')
    if (['4', '9'].includes(order.payStatus)) throw new Refusal('订单已取消')
    // Checked only while unpaid, because someone else may have taken the machine since the order
    // was made. After payment the machine is busy with this very order, and the check would refuse
    // it.
    if (order.payStatus === '0') findFreeMachine(world, order.machineno)
    return startPayment(world, {
      orderNo: order.orderNo, userId: user.userId, subject: '自助洗车', amount: order.amount,
      isPaid: () => order.payStatus !== '0', onPaid: payment => startPaidWash(world, order, payment),
    }, { ...query, ...body }, origin)
  })

  post('/app/coupon/statusInner', ({ user, body }) => {
    const coupon = couponsOf(world).find(({ id, userId }) => userId === user.userId && id === String(body.couponId))
    const order = washCarOrdersOf(world).find(({ id, userId }) => userId === user.userId && id === String(body.usedOrderId))
    if (!coupon || coupon.used || body.phonenumber !== user.phonenumber) throw new Refusal('优惠券核销失败')
    // If the order was made with a different coupon, or with none, the coupon stays unused.
    if (order && order.couponId !== coupon.id) throw new Refusal('优惠券与订单不符')
    if (!order || order.payStatus === '0') throw new Refusal('订单未支付')
    coupon.used = true
  })
}
