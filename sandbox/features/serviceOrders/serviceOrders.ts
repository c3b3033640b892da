/** If the worker who uses the app doesn't accept an order in time, a simulated colleague does the work. */
import dayjs from 'dayjs'
import type { ServiceCharge, ServiceOffering } from '../../../src/api/service.ts'
import type { PriceAdjustment, ServiceOrder } from '../../../src/api/serviceOrder.ts'
import type { CheckLog } from '../../../src/features/housekeeping/api/workOrder.ts'
import type { NewServiceOrder, ServiceOption } from '../../../src/features/serviceOrders/api/serviceOrder.ts'
import { amountIn } from '../../../src/utils/money.ts'
import { couponsOf, checkCoupon, usableCoupons, type StoredCoupon } from '../../ground/coupons.ts'
import { sendMessage } from '../../ground/messages.ts'
import { closeTrades, cancelPayment, isPaymentPending, startPayment, type Payable } from '../../ground/payments.ts'
import { timedUpdatesOf } from '../../ground/phones.ts'
import { countFrom } from '../../ground/records.ts'
import { catalogueOf } from '../../ground/services.ts'
import { FullAnswer, pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { slotsOf, bookedVisitCountsOf } from '../catalogue/catalogue.ts'
import { changeBalance } from '../payment/wallet.ts'

/**
 * An extra charge on an order, paid separately from the order itself. The presence of `onPaid` is
 * what `closeChangeFees` uses to tell change fees from extra work.
 */
export interface StoredAdjustment extends PriceAdjustment {
  id: string
  realMoney: number
  /** Payments for extra work don't have this function. */
  onPaid?: () => void
}

export interface Work {
  /** The values are the same as in `WorkOrder`. */
  receiveStatus: string
  /**
   * A time in milliseconds until which the worker can accept the offer. It counts only while
   * `receiveStatus` is "1", so other states can leave it at 0.
   */
  takeBefore: number
  rejectReason?: string
  remark?: string
  checkLogs: CheckLog[]
}

/**
 * The order as the sandbox keeps it. `show` removes `payBefore`, `movedAt`, `singleVisitCardId`
 * and `work` before an order is sent, so a new internal field must be removed there too.
 */
export interface StoredServiceOrder extends ServiceOrder {
  id: string
  userId: string
  /**
   * The amount to pay after the coupon, while `orderMoney` stays at the full price.
   */
  realMoney: number
  orderMoney: number
  /**
   * Has the form `YYYY-MM-DD 09:00-10:00`. `visitAt` depends on the start time ending at the 16th
   * character.
   */
  appointmentTime: string
  appointmentStatus: string
  priceAdjustments: StoredAdjustment[]
  payBefore: number
  /** The app may load the order by this id. */
  singleVisitCardId?: string
  /** Orders without this time don't change by themselves. */
  movedAt?: number
  work?: Work
}

const timeToPay = 15 * 60000
/**
 * An unpaid order is cancelled only this long after `payBefore`, so 16 minutes after booking with
 * the default times.
 */
const latePaymentTime = 60000
const timeToAccept = 5 * 60000
/**
 * Each world has its own list, with the latest booking first because `bookOrder` adds to the
 * front.
 */
export const serviceOrdersOf = perWorld((): StoredServiceOrder[] => [])

export const base = '/app/biz/benefit/userOrder'
export const timeFormat = 'YYYY-MM-DD HH:mm:ss'
/**
 * Removes the binary fractions that sums of prices leave, so 0.1 + 0.2 becomes 0.3.
 */
export const roundToCents = (amount: number) => Math.round(amount * 100) / 100
/**
 * Cuts off the end of the time range, so `YYYY-MM-DD 09:00-10:00` gives 9:00. An empty text gives
 * an invalid date, which `checkVisit` relies on to notice that no time was chosen.
 */
export const visitAt = (time: string) => dayjs(time.slice(0, 16))
/**
 * Rounds down and stops at 0, so 4900 milliseconds give 4, and an order with less than a second
 * left already counts as timed out.
 */
const secondsLeft = ({ payBefore }: StoredServiceOrder) => Math.max(0, Math.floor((payBefore - Date.now()) / 1000))

/**
 * Searches all services for the one that owns the charge, since callers send only the charge's id.
 * Services that are off the shelf are found as well, so callers that sell must check `enabled`
 * themselves.
 */
function findOption(world: World, id: string) {
  const service = catalogueOf(world).services.find(({ charges }) => charges?.some(charge => charge.id === id))
  const charge = service?.charges?.find(charge => charge.id === id)
  if (!service || !charge) throw new Refusal('服务规格不存在')
  return { service, charge }
}

/**
 * Some charges have a text without an amount. They can be shown but not booked, so `bookOrder`
 * stops here before it changes anything.
 */
function priceOf({ chargesValue }: ServiceCharge) {
  const price = amountIn(chargesValue)
  if (price === undefined) throw new Refusal('该服务需先联系客服确认价格')
  return price
}

const offTheShelf = '该服务已下架，请选择其他服务'

/**
 * The coupon is checked against the parent of the service's menu, not the menu itself. The menu
 * must exist in the catalogue, or this throws.
 */
function discountOf(world: World, coupon: StoredCoupon, { menuId }: ServiceOffering, price: number) {
  return checkCoupon(coupon, price, catalogueOf(world).menus.find(({ id }) => id === menuId)!.parentId)
}

/**
 * Booking adds 1 and cancelling takes 1 away, under a key of date and slot. Orders without a slot
 * aren't counted, and the count never drops below 0.
 */
export function countVisit(world: World, { appointmentDate, slotConfigId }: ServiceOrder, change: 1 | -1) {
  const visits = bookedVisitCountsOf(world)
  const key = `${appointmentDate} ${slotConfigId}`
  if (slotConfigId) visits.set(key, Math.max(0, (visits.get(key) ?? 0) + change))
}

export type Visit = Pick<ServiceOrder, 'appointmentTime' | 'appointmentDate' | 'slotConfigId'>

/**
 * The time must be readable and not yet past for every service. Only services with stock control
 * "Y" also need a slot that exists on that date and isn't sold out.
 */
export function checkVisit(world: World, serviceId: string, stockControlEnabled: string | undefined, visit: Visit) {
  const { appointmentTime = '', appointmentDate = '', slotConfigId } = visit
  if (!visitAt(appointmentTime).isValid()) throw new Refusal('请选择上门时间')
  if (visitAt(appointmentTime).isBefore(dayjs())) throw new Refusal('该时段已过，请重新选择上门时间')
  if (stockControlEnabled !== 'Y') return
  const slot = slotsOf(world, serviceId, appointmentDate).find(slot => slot.slotConfigId === slotConfigId)
  if (!slot || slot.soldOut) throw new Refusal('该时段已约满，请重新选择上门时间')
}

type Place = Pick<
  NewServiceOrder, 'addressId' | 'address' | 'addressLatitude' | 'addressLongitude' | 'contactPerson' | 'contactPhone' | 'remark'
>
type Booking = Place & Visit & { appointmentTime: string }

const nextNumber = countFrom(100001)

/**
 * Creates an unpaid order without checking the visit time or whether the service is on sale, which
 * `createOrder` does first. All refusals come before the first change, so a failed booking uses up
 * neither coupon nor slot.
 */
export function bookOrder(world: World, userId: string, specificationId: string, booking: Booking, coupon?: StoredCoupon) {
  const { service, charge } = findOption(world, specificationId)
  const price = priceOf(charge)
  const discount = coupon && discountOf(world, coupon, service, price)
  if (discount && !discount.usable) throw new Refusal(discount.unusableReason!)
  // `booking` is spread first, so the fields below win over it. A price of 168 with a discount of
  // 20 gives a `realMoney` of 148, and a discount of the full 168 gives 0.01, because the amount
  // to pay is never zero.
  const order: StoredServiceOrder = {
    ...booking,
    id: `${dayjs().format('YYYYMMDD')}${nextNumber(world)}`,
    userId,
    userName: world.users.find(user => user.userId === userId)?.userName,
    menuId: service.menuId, serviceMenuName: service.menuName,
    serviceId: service.id, serviceName: service.title, title: service.title, stockControlEnabled: service.stockControlEnabled,
    specificationId, specificationName: charge.chargesKey, coverImageUrl: service.coverImageUrl,
    prepayment: price, orderMoney: price, realMoney: Math.max(0.01, roundToCents(price - (discount?.discountAmount ?? 0))),
    userCouponId: coupon?.id, couponMoney: discount?.discountAmount, couponReason: coupon?.couponName,
    appointmentStatus: '1', payStatus: '1', priceAdjustments: [],
    payBefore: Date.now() + timeToPay, createTime: dayjs().format(timeFormat),
  }
  // The coupon is taken at booking, not at payment, so that it can't go into a second order
  // meanwhile. `cancel` gives it back.
  if (coupon) coupon.used = true
  countVisit(world, order, 1)
  serviceOrdersOf(world).unshift(order)
  return order
}

/**
 * Checks what the app sent and then books. The fields are picked one by one because `bookOrder`
 * spreads its `booking` into the stored order, where any other field sent would end up too.
 */
export function createOrder(world: World, userId: string, sent: NewServiceOrder) {
  const { addressId, address, addressLatitude, addressLongitude, contactPerson, contactPhone, remark } = sent
  const { appointmentTime = '', appointmentDate, slotConfigId } = sent
  if (!address || !contactPhone) throw new Refusal('请选择服务地址')
  const { service } = findOption(world, String(sent.specificationId))
  if (service.enabled === 'N') throw new Refusal(offTheShelf)
  checkVisit(world, service.id, service.stockControlEnabled, sent)
  // A requested coupon that is no longer usable stops the order, so the user isn't charged the
  // full price unexpectedly.
  const coupon = usableCoupons(world, userId, '1').find(({ id }) => id === String(sent.userCouponId))
  if (sent.userCouponId && !coupon) throw new Refusal('优惠券已失效，请重新选择')
  return bookOrder(world, userId, String(sent.specificationId), {
    addressId, address, addressLatitude, addressLongitude, contactPerson, contactPhone, remark,
    appointmentTime, appointmentDate, slotConfigId,
  }, coupon)
}

/**
 * Undoes `bookOrder`: it stops the payment, frees the slot and returns the coupon. The state check
 * makes sure that this happens once per order and never after payment.
 */
function cancel(world: World, order: StoredServiceOrder) {
  if (order.appointmentStatus !== '1') throw new Refusal('订单状态已变化，请刷新后重试')
  cancelPayment(world, order.id)
  countVisit(world, order, -1)
  const coupon = couponsOf(world).find(({ id }) => id === order.userCouponId)
  if (coupon) coupon.used = false
  Object.assign(order, { appointmentStatus: '0', payStatus: '2' })
}

/**
 * The steps that happen by themselves: 2 or 6 to 3, 3 to 4, 4 to 7, and 9 to 10. A state that
 * isn't a key here stays until other code changes it. State 1 ends through payment or `cancel`.
 */
const nextStates: Record<string, string> = { 2: '3', 6: '3', 3: '4', 4: '7', 9: '10' }
const messageTitles: Record<string, string> = { 3: '服务人员已接单', 4: '服务人员已上门', 7: '服务已完成，欢迎评价', 10: '退款已到账' }

export const workerOf = (world: World) => world.users.find(({ role }) => role === 'housekeeping')!
const colleague = { employeeNickName: '郑秀兰', employeePhone: '13905710208' }
export const isAcceptedByWorker = (world: World, order: StoredServiceOrder) => order.employeePhone === workerOf(world).phonenumber

/** Sample orders have no `movedAt`, and the worker can accept them for an hour. */
function offer(world: World, order: StoredServiceOrder) {
  // The offer lasts 5 minutes for orders with `movedAt`, and 12 times 5 minutes for the others.
  order.work = { receiveStatus: '1', takeBefore: Date.now() + (order.movedAt ? timeToAccept : 12 * timeToAccept), checkLogs: [] }
  if (order.movedAt) tellWorker(world, '有新的待接订单', order)
}

/**
 * Made from the last six characters, so an order id that ends in 100001 gives "8100001". Code that
 * looks up an order by dispatch id must compare with this result.
 */
export const dispatchIdOf = ({ id }: StoredServiceOrder) => `8${id.slice(-6)}`
/**
 * The link opens the order's details only if the worker has accepted it, and otherwise the list of
 * orders.
 */
const tellWorker = (world: World, title: string, order: StoredServiceOrder) => sendMessage(world, workerOf(world).userId, {
  title, content: `${order.serviceName}，${order.appointmentTime}`,
  path: `/pagesOrder/housekeeping-service/order${isAcceptedByWorker(world, order) ? `-details?dispatchId=${dispatchIdOf(order)}` : ''}`,
})
export const tellWorkerAboutChange = (world: World, title: string, order: StoredServiceOrder) =>
  void (isAcceptedByWorker(world, order) && tellWorker(world, title, order))

/**
 * Returns the time in milliseconds after which `ordersNow` may take the next step, or `Infinity`
 * for never. Without `movedAt` the sum below is `Infinity`, which keeps sample orders still.
 */
function nextStepAt(world: World, order: StoredServiceOrder) {
  const { appointmentStatus, appointmentTime, work, movedAt = Infinity } = order
  // The worker herself starts and finishes the visits that she has accepted.
  if (['3', '4'].includes(appointmentStatus) && isAcceptedByWorker(world, order)) return Infinity
  const start = visitAt(appointmentTime).valueOf()
  // While an offer is open, the colleague has to wait for its end. Once the worker has rejected
  // it, this is 0 and only the minute after `movedAt` counts.
  const offeredUntil = work?.receiveStatus === '1' ? work.takeBefore : 0
  const earliest: Record<string, number> = { 2: offeredUntil, 6: offeredUntil, 3: start, 4: start + 3600000 }
  // Each state lasts at least a minute. An order that reaches state 3 two hours before its visit
  // waits for the start time, but one that gets there after the start waits just the minute. State
  // 9 has no entry and also takes a minute.
  return Math.max(movedAt + 60000, earliest[appointmentStatus] ?? 0)
}

/** Updates all orders to the current time, and returns them. */
export function ordersNow(world: World) {
  // The order of these checks matters: a paid order must get its offer before `nextStepAt` looks
  // at it, or the colleague could take it without the worker being asked. An order takes at most
  // one step per call, and `moveOn` then restarts its minute.
  for (const order of serviceOrdersOf(world)) {
    const isTooLateToPay = Date.now() > order.payBefore + latePaymentTime
    // A payment in progress keeps the order alive, even after its time has run out.
    if (order.appointmentStatus === '1' && isTooLateToPay && !isPaymentPending(world, order.id)) cancel(world, order)
    if (['2', '6'].includes(order.appointmentStatus) && !order.work) offer(world, order)
    if (nextStates[order.appointmentStatus] && Date.now() > nextStepAt(world, order)) nextStep(world, order.id)
  }
  return serviceOrdersOf(world)
}

/**
 * Takes the step at once, without looking at the time, which is up to the caller. An order that
 * doesn't exist or has no entry in `nextStates` is refused.
 */
export function nextStep(world: World, orderId: string | number) {
  const order = serviceOrdersOf(world).find(({ id }) => id === String(orderId))
  const next = nextStates[order?.appointmentStatus ?? '']
  if (!order || !next) throw new Refusal('订单没有下一步')
  if (next === '3') {
    // The colleague replaces any worker on the order. An offer that is still open changes to "4",
    // so it no longer counts as waiting for an answer.
    Object.assign(order, colleague)
    if (order.work?.receiveStatus === '1') order.work.receiveStatus = '4'
  }
  if (next === '4') clockIn(order, createCheckLog(order, '1', dayjs()))
  if (next === '7') order.work?.checkLogs.push(createCheckLog(order, '3', dayjs()))
  if (next === '10') {
    order.payStatus = '4'
    // Only orders paid from the balance change the wallet here. With a `refundMoney` of 268, the
    // user's balance gets 268 back. Other channels just get the new `payStatus`.
    if (order.channelCode === 'BALANCE' && order.refundMoney) {
      changeBalance(world, order.userId, 'refund', `${order.serviceName} · 退款`, order.refundMoney)
    }
  }
  return moveOn(world, order, next)
}

/** `checkInStatus` is "1" at the start of a visit, and "3" at its end. */
export const createCheckLog = (order: StoredServiceOrder, checkInStatus: '1' | '3', time: dayjs.Dayjs, urlImg = ''): CheckLog => ({
  orderId: order.id, checkInStatus, checkAddress: order.address, addressLongitude: order.addressLongitude,
  addressLatitude: order.addressLatitude, recordTime: time.format(timeFormat), urlImg, status: 0, exceptionType: '0',
})

/**
 * The sign-in time is set even if the order has no `work` to hold the log.
 */
export function clockIn(order: StoredServiceOrder, log: CheckLog) {
  order.work?.checkLogs.push(log)
  order.employeeSignInTime = log.recordTime
}

/**
 * Closes unpaid change fees, which make no sense once the visit has begun. Fees with a payment in
 * progress are left alone, and so are unpaid extras without `onPaid`, which can still be paid
 * during the visit.
 */
export function closeChangeFees(world: World, { priceAdjustments }: StoredServiceOrder) {
  const unpaid = priceAdjustments.filter(({ id, onPaid, payStatus }) => onPaid && payStatus === '1' && !isPaymentPending(world, id))
  for (const fee of unpaid) {
    fee.payStatus = '2'
    closeTrades(world, fee.id)
  }
}

/**
 * Use this for changes of state that should start the clock for the next one, because it sets
 * `movedAt`. That also turns a sample order into one that moves on by itself. The resident gets a
 * message only for states in `messageTitles`.
 */
export function moveOn(world: World, order: StoredServiceOrder, appointmentStatus: string) {
  if (appointmentStatus === '4') closeChangeFees(world, order)
  Object.assign(order, { appointmentStatus, movedAt: Date.now() })
  if (messageTitles[appointmentStatus]) tellResident(world, messageTitles[appointmentStatus], order)
  return order
}

export const tellResident = (world: World, title: string, order: StoredServiceOrder) => sendMessage(world, order.userId, {
  title, content: `${order.serviceName}，${order.appointmentTime}`, path: `/pagesOrder/orderDetail?orderId=${order.id}`,
})

function show(
  world: World, { payBefore, movedAt: _movedAt, singleVisitCardId: _singleVisitCardId, work: _work, ...order }: StoredServiceOrder,
): ServiceOrder {
  // Only paid adjustments with a reason are added up. If there are none, the sum of 0 becomes
  // `undefined` and the field is left empty.
  const paidExtras = order.priceAdjustments.filter(({ payStatus, reason }) => payStatus === '3' && reason)
  // `enabled` comes from the catalogue as it is now, not as it was at booking, and is "N" if the
  // service is gone. The countdown exists only for unpaid orders, and needs `payBefore` put back
  // because it was taken out above.
  return {
    ...order,
    enabled: catalogueOf(world).services.find(({ id }) => id === order.serviceId)?.enabled ?? 'N',
    payTimeOutCountDown: order.appointmentStatus === '1' ? secondsLeft({ ...order, payBefore }) : undefined,
    adjustmentAmount: roundToCents(paidExtras.reduce((all, { realMoney }) => all + realMoney, 0)) || undefined,
  }
}

export function serviceOrders({ world, get, post }: Sandbox) {
  timedUpdatesOf(world).add(() => ordersNow(world))

  /** If the query has no `userId`, the list contains the orders of all users. */
  get(`${base}/list`, ({ user, query }) => {
    const { appointmentStatus: requestedStatus } = query
    if (query.userId && query.userId !== user.userId) throw new Refusal('没有权限')
    const orders = ordersNow(world).filter(({ userId, appointmentStatus }) =>
      (!query.userId || userId === query.userId) && (!requestedStatus || appointmentStatus === requestedStatus))
    // Pages are cut before `show` runs, so only the rows that are sent get converted.
    const page = pageOf(orders, query)
    return new FullAnswer({ ...page.fields, rows: (page.fields.rows as StoredServiceOrder[]).map(order => show(world, order)) })
  })
  get(`${base}/:id`, call => show(world, ownOrder(world, call, call.params.id)))
  get(`${base}/getSpecificationById`, ({ query }): ServiceOption => {
    const { service, charge } = findOption(world, query.specificationId)
    if (service.enabled === 'N') throw new Refusal(offTheShelf)
    return { chargesValue: charge.chargesValue, title: service.title, serviceId: service.id }
  })
  get(`${base}/availableCoupons`, ({ user, query }) => {
    const { service, charge } = findOption(world, query.specificationId)
    // A charge without an amount gives an empty list, where `priceOf` would refuse the whole
    // request.
    if (amountIn(charge.chargesValue) === undefined) return []
    return usableCoupons(world, user.userId, '1').map(coupon => discountOf(world, coupon, service, priceOf(charge)))
      .toSorted((a, b) => Number(b.usable) - Number(a.usable))
  })
  post(base, ({ user, body }) => createOrder(world, user.userId, body).id)
  get(`${base}/pay`, (call) => {
    const order = ownOrder(world, call, call.query.orderId)
    if (order.appointmentStatus === '0') throw new Refusal('订单已取消')
    // New payments stop at `payBefore`, although `ordersNow` waits another minute before it
    // cancels. That minute is for payments already under way.
    if (order.appointmentStatus === '1' && !secondsLeft(order)) throw new Refusal('订单已超时，请重新下单')
    return startPayment(world, payableOf(order), call.query, call.origin)
  })
  /** The app may call this up to five seconds early, because its countdown isn't exact. */
  get(`${base}/cancelOrderByZero`, (call) => {
    const order = ownOrder(world, call, call.query.orderId)
    if (order.appointmentStatus === '1' && secondsLeft(order) > 5) throw new Refusal('订单仍可支付')
    cancel(world, order)
  })
  post(`${base}/cancelOrder`, (call) => {
    if (!call.body.cancelReason) throw new Refusal('请选择取消原因')
    cancel(world, ownOrder(world, call, call.body.id))
  })
}

/**
 * Finds an order of the current user by its own id or its card id, after bringing all orders up to
 * date. An expired order may therefore come back already cancelled. Another user's order gives the
 * same refusal as one that doesn't exist.
 */
export function ownOrder(world: World, { user }: Call, orderId: unknown) {
  const order = ordersNow(world).find(({ id, userId, singleVisitCardId }) =>
    [id, singleVisitCardId].includes(String(orderId)) && userId === user.userId)
  if (!order) throw new Refusal('订单不存在')
  return order
}

const payableOf = (order: StoredServiceOrder): Payable => ({
  orderNo: order.id,
  userId: order.userId,
  subject: `${order.serviceName} · ${order.specificationName}`,
  amount: order.realMoney,
  // A function, so the payment code sees the state at the time it asks, not at the time the
  // payment started.
  isPaid: () => order.appointmentStatus !== '1',
  // `movedAt` starts the automatic steps. The offer to the worker follows in the next `ordersNow`,
  // which sees state 2 without `work`.
  onPaid: ({ payChannel, channelCode, payTime }) =>
    Object.assign(order, { appointmentStatus: '2', payStatus: '3', payWay: payChannel, channelCode, payTime, movedAt: Date.now() }),
})
