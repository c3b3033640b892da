/*
 * Gives a worker a view of the residents' service orders and lets the worker accept or refuse,
 * change the time, write a remark and check in. The orders are the stored ones from
 * `serviceOrders`, changed in place, so nothing is copied back. Each route on orders starts from
 * `ordersOfWorker`, which limits what the user can see, and the status tests then decide what may
 * be done. An accepted order goes from status '3' to '4' at the first check-in and to '7' at the
 * last.
 */
import dayjs from 'dayjs'
import type { CheckLog, WorkerProfile, WorkOrder } from '../../../src/features/housekeeping/api/workOrder.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import type { World } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { fileUrlsOf } from '../../ground/oss.ts'
import {
  roundToCents, checkVisit, clockIn, countVisit, dispatchIdOf, isAcceptedByWorker, moveOn, ordersNow, tellResident, workerOf,
  type StoredServiceOrder, type Work,
} from '../serviceOrders/serviceOrders.ts'
import { catalogueOf } from '../../ground/services.ts'

/**
 * An order whose `work` is known to be present; `ordersOfWorker` filters out those without it.
 */
type Offered = StoredServiceOrder & { work: Work }

/**
 * Derived and not stored: an id ending in 123456 gives "7123456". Lookups therefore compute it
 * again for each order. Orders that agree in the last six characters would share a number.
 */
const workOrderIdOf = ({ id }: StoredServiceOrder) => `7${id.slice(-6)}`

/** The values of `receiveStatus`. */
const [open, accepted, refused, givenToAnother] = ['1', '2', '3', '4']

/**
 * Statuses '2' and '6' carry the same label in the dictionary, and both wait for the worker's
 * decision.
 */
const isOpen = ({ appointmentStatus, work }: Offered) => work.receiveStatus === open && ['2', '6'].includes(appointmentStatus)
/**
 * Builds a test that also demands acceptance, so a refused order never counts as awaited, running
 * or finished, whatever its status.
 */
const isAcceptedIn = (...states: string[]) => ({ appointmentStatus, work }: Offered) =>
  work.receiveStatus === accepted && states.includes(appointmentStatus)
const isAwaited = isAcceptedIn('3')
const isRunning = isAcceptedIn('4')
const isFinished = isAcceptedIn('5', '7', '8')

/** The keys are the numbers with which the app asks for a list. */
const lists: Record<string, (order: Offered) => boolean> = {
  0: isOpen, 1: isAwaited, 2: isRunning, 3: isFinished, 4: ({ work }) => work.receiveStatus === refused,
}

function ordersOfWorker(world: World, { user }: Pick<Call, 'user'>) {
  // Compares the user object itself, not an id. Anyone but the worker of this world gets an empty
  // list, not a refusal.
  if (user !== workerOf(world)) return []
  // Accepted orders must also pass `isAcceptedByWorker`. Of the rest, open and refused ones stay
  // visible, and those given to another are hidden.
  return ordersNow(world).filter((order): order is Offered => Boolean(order.work)
    && (order.work!.receiveStatus === accepted ? isAcceptedByWorker(world, order) : order.work!.receiveStatus !== givenToAnother))
}

/**
 * Refuses with the same message whether the order does not exist or is not visible to this user.
 */
function findOrder(world: World, call: Call, isWanted: (order: Offered) => boolean) {
  const order = ordersOfWorker(world, call).find(isWanted)
  if (!order) throw new Refusal('该订单已转给其他服务人员')
  return order
}
const createStatusRefusal = ({ appointmentStatus }: Offered) =>
  new Refusal(['9', '10'].includes(appointmentStatus) ? '客户已取消订单' : '订单状态已变化，请刷新后重试')
const byWorkOrder = (world: World, call: Call) =>
  findOrder(world, call, order => workOrderIdOf(order) === String(call.body.workOrderId))

function toWorkOrder(world: World, order: Offered): WorkOrder {
  const { work: { receiveStatus, takeBefore, rejectReason, remark, checkLogs } } = order
  // The service may be gone from the catalogue, so the two fields read from it can be undefined.
  const service = catalogueOf(world).services.find(({ id }) => id === order.serviceId)
  const isRefused = receiveStatus === refused
  const { id, title, address, addressLatitude, addressLongitude, appointmentTime, contactPerson, contactPhone } = order
  const { appointmentStatus, ratingStars, commentContent, commentTime, commentTags } = order
  // The countdown exists only for open orders, in whole seconds and never below 0: 90500 ms left
  // gives 90. Log ids join the order's id and the position, so the first log of order 15 is "151".
  // A refused order shows neither logs nor price adjustments, and adjustments without a reason are
  // left out.
  return {
    id, title, address, addressLatitude, addressLongitude, appointmentTime, contactPerson, contactPhone, remark: order.remark,
    appointmentStatus, ratingStars, commentContent, commentTime, commentTags, commentShow: 'Y',
    workOrderId: workOrderIdOf(order), dispatchId: dispatchIdOf(order), url: order.coverImageUrl, chargesKey: order.specificationName,
    countdown: receiveStatus === open ? Math.max(0, Math.floor((takeBefore - Date.now()) / 1000)) : undefined,
    receiveStatus, rejectReason, workOrderRemark: remark,
    customerServiceLink: service?.customerServiceLink, enterpriseId: service?.enterpriseId,
    checkLogList: isRefused
      ? []
      : checkLogs.map((log, index) => ({ ...log, id: `${id}${index + 1}`, urlImgList: fileUrlsOf(world, log.urlImg) })),
    priceAdjustmentsList: isRefused ? [] : order.priceAdjustments.filter(({ reason }) => reason),
  }
}

const starsOf = (orders: Offered[]) => {
  // Orders without a rating are skipped and do not pull the average down. Ratings 5, 4 and 4 give
  // 4.33, rounded to 4.3; with no ratings the result is 0, which avoids a division by zero.
  const stars = orders.flatMap(({ ratingStars }) => ratingStars ?? [])
  return stars.length ? Math.round(stars.reduce((all, one) => all + one, 0) / stars.length * 10) / 10 : 0
}

export function workOrders({ world, get, put, post }: Sandbox) {
  Object.assign(dictionariesOf(world), {
    appointment_status: {
      0: '已取消', 1: '待支付', 2: '待接单', 3: '待服务', 4: '服务中', 5: '已完成', 6: '待接单', 7: '待评价', 8: '已完成', 9: '退款中', 10: '已退款',
    },
    check_in_status: { 1: '上门签到', 2: '服务中', 3: '完成签到' },
    park_pay_order_status: { 1: '待支付', 2: '支付失败', 3: '已支付', 4: '已退款', 5: '退款中', 6: '退款失败' },
  })
  const base = '/app/benefit/serviceProviderEmployee'

  get(`${base}/queryEmployOrderData`, (call) => {
    // An unknown status number has no test in `lists`, so the answer is an empty page.
    const wanted = ordersOfWorker(world, call).filter(order => lists[call.query.appointmentStatus]?.(order))
    const isToDo = ['0', '1', '2'].includes(call.query.appointmentStatus)
    // Open, awaited and running orders come earliest first, finished and refused ones latest
    // first. Comparing text works because the times begin with year and month.
    const sorted = wanted.toSorted((a, b) => a.appointmentTime.localeCompare(b.appointmentTime) * (isToDo ? 1 : -1))
    return pageOf(sorted.map(order => toWorkOrder(world, order)), call.query)
  })
  get(`${base}/:id`, call => toWorkOrder(world, findOrder(world, call, order => dispatchIdOf(order) === call.params.id)))

  // Leaves out the menus at the top level, whose parent is '0'.
  get('/app/service/list', () => catalogueOf(world).menus
    .filter(({ parentId }) => parentId !== '0')
    .map(({ id, menuName }) => ({ id, menuName })))
  get(`${base}/queryEmployDetail/:userId`, (call): WorkerProfile => {
    if (call.params.userId !== call.user.userId) throw new Refusal('没有权限')
    const served = ordersOfWorker(world, call).filter(isFinished)
    // The times are text that begins with year and month, so a prefix is enough to pick the
    // current month.
    const ofMonth = served.filter(({ appointmentTime }) => appointmentTime.startsWith(dayjs().format('YYYY-MM')))
    // The categories come from all visible orders, open and refused included, while counts, stars
    // and the amount use finished ones only.
    return {
      userName: call.user.nickName, phone: call.user.phonenumber,
      serviceCategoryIds: [...new Set(ordersOfWorker(world, call).flatMap(({ menuId }) => menuId ?? []))].join(),
      monthServiceCount: ofMonth.length, monthServiceStar: starsOf(ofMonth),
      cumulativeServiceCount: served.length, cumulativeServiceStar: starsOf(served),
      cumulativeServiceOrderAmount: roundToCents(served.reduce((all, { realMoney }) => all + realMoney, 0)),
    }
  })

  put(`${base}/receiveOrder`, (call) => {
    const order = findOrder(world, call, order => dispatchIdOf(order) === String(call.body.dispatchId))
    // Any `orderStatus` other than '1' counts as a refusal, which then needs a reason.
    const decision = call.body.orderStatus === '1' ? accepted : refused
    // If the server's answer got lost, the app sends the same decision again.
    if (order.work.receiveStatus === decision) return
    // This must follow the check for a repeated decision, because an accepted order is no longer
    // open and the repeat would be refused.
    if (!isOpen(order)) throw createStatusRefusal(order)
    if (Date.now() > order.work.takeBefore) throw new Refusal('接单时间已过')
    if (decision === refused && !call.body.rejectReason?.trim()) throw new Refusal('请输入拒单原因')
    order.work.receiveStatus = decision
    if (decision === refused) {
      order.work.rejectReason = call.body.rejectReason
      order.movedAt = Date.now()
      return
    }
    // The worker's name and phone are set before `moveOn`, so they are already on the order when
    // it changes status. A refusal returned earlier and leaves `appointmentStatus` alone.
    Object.assign(order, { employeeNickName: call.user.nickName, employeePhone: call.user.phonenumber })
    moveOn(world, order, '3')
  })

  put(`${base}/appointmentTime`, (call) => {
    const order = byWorkOrder(world, call)
    if (!isAwaited(order)) throw createStatusRefusal(order)
    const { appointmentTime } = call.body
    // Sending the same time again ends here, so the visit is not counted down twice and the
    // resident gets no second message.
    if (appointmentTime === order.appointmentTime) return
    // A fully booked time is allowed here, because the worker has agreed on it with the resident.
    checkVisit(world, order.serviceId!, 'N', { appointmentTime })
    // Must run while the order still holds the old time and slot, since the next line overwrites
    // both.
    countVisit(world, order, -1)
    Object.assign(order, { appointmentTime, appointmentDate: appointmentTime.slice(0, 10), slotConfigId: '' })
    tellResident(world, '服务人员修改了上门时间', order)
  })
  // `void` keeps the assigned text from becoming the answer.
  put(`${base}/workOrderRemark`, call => void (byWorkOrder(world, call).work.remark = call.body.workOrderRemark))

  post('/app/benefit/serviceOrderCheckLog', (call) => {
    const order = byWorkOrder(world, call)
    const log: CheckLog = call.body
    // Status '1' is the arrival and needs an awaited order; any other value is taken as the
    // completion and needs a running one.
    const isFirst = log.checkInStatus === '1'
    if (!(isFirst ? isAwaited : isRunning)(order)) throw createStatusRefusal(order)
    // Compares only the day, the first ten characters, so an early or late arrival on the right
    // day is accepted.
    if (isFirst && !order.appointmentTime.startsWith(log.recordTime.slice(0, 10))) throw new Refusal(`上门时间已改为 ${order.appointmentTime}`)
    if (!log.urlImg) throw new Refusal('请上传凭证')
    if (isFirst) clockIn(order, log)
    else order.work.checkLogs.push(log)
    // Comes last, so a check-in that was refused above leaves the status unchanged.
    moveOn(world, order, isFirst ? '4' : '7')
  })
}
