/*
 * Handles what can happen to a service order after booking: a new time, a refund, a review and
 * extra payments. A change that costs a fee takes two steps. The first call only answers
 * `needPay`; the confirm call then stores an adjustment on the order with a callback that makes
 * the change, and paying the adjustment runs it. `charge` creates both these fees and ordinary
 * extra charges, and `extraPayments` looks them up and takes the money.
 */
import dayjs from 'dayjs'
import type { RefundChangePreview } from '../../../src/features/serviceOrders/api/serviceOrder.ts'
import { startPayment, type Payment } from '../../ground/payments.ts'
import { catalogueOf } from '../../ground/services.ts'
import { FullAnswer, Refusal, type Call, type Sandbox } from '../../http.ts'
import { cardsOf } from './cardOrders.ts'
import {
  base, checkVisit, closeChangeFees, countVisit, ownOrder, roundToCents, serviceOrdersOf, tellResident, tellWorkerAboutChange,
  timeFormat, visitAt,
  type StoredAdjustment, type StoredServiceOrder, type Visit,
} from './serviceOrders.ts'

/** The fee for a change less than 24 hours before the visit, in yuan. */
const fee = 10
/**
 * Keeps fractions of an hour, and is negative once the visit's time has passed.
 */
const hoursUntil = ({ appointmentTime }: StoredServiceOrder) => visitAt(appointmentTime).diff(dayjs(), 'hour', true)
const isPaidByCard = ({ orderMethod }: StoredServiceOrder) => orderMethod === '2'
/**
 * The statuses in which a visit can still be moved or refunded. This is tested when the change is
 * requested and again when its fee has been paid.
 */
const isAwaited = ({ appointmentStatus }: StoredServiceOrder) => ['2', '3', '6'].includes(appointmentStatus)

/**
 * Only the fee is filled in from a constant. The limits of 24 and 2 hours and the 10% and 30% are
 * repeated in `refund`, so change both together.
 */
const preview: RefundChangePreview = {
  modelName: '上门服务通用规则',
  refundHint: '上门前 24 小时可免费退款',
  rescheduleHint: '上门前 24 小时可免费改约',
  refundRules: [
    '距上门时间 24 小时以上，全额退款', '距上门时间 2 至 24 小时，扣除实付金额的 10%', '距上门时间不足 2 小时，扣除实付金额的 30%',
    '服务开始后如需退款，请联系客服处理',
  ],
  rescheduleRules: ['距上门时间 24 小时以上，免费改约', `距上门时间不足 24 小时，每次改约收取 ¥${fee} 调度费`, '服务人员上门后不可改约'],
}

export function serviceOrderChanges(sandbox: Sandbox) {
  const { world, get, post, put } = sandbox
  extraPayments(sandbox)
  get(`${base}/:id/refund-change-preview`, () => preview)

  // Earlier change fees are closed before the new one is added, so that the new one isn't closed
  // with them.
  function chargeForChange(order: StoredServiceOrder, onPaid: () => void) {
    closeChangeFees(world, order)
    return charge(order, fee, { onPaid })
  }
  // The old visit must be taken off the count before the order gets its new time, and the new one
  // added after it. With the assignment first, both counts would apply to the new time and cancel
  // out.
  function reschedule(order: StoredServiceOrder, { appointmentTime, appointmentDate, slotConfigId }: Visit) {
    countVisit(world, order, -1)
    Object.assign(order, { appointmentTime, appointmentDate, slotConfigId })
    countVisit(world, order, 1)
    tellWorkerAboutChange(world, '客户修改了上门时间', order)
  }
  function readReschedule(call: Call) {
    const order = ownOrder(world, call, call.body.id)
    if (!isAwaited(order)) throw new Refusal('当前订单不可改约')
    // An unchanged time skips the check, so `editAppointmentTime` can answer it with a message of
    // its own.
    if (call.body.appointmentTime !== order.appointmentTime) checkVisit(world, order.serviceId!, order.stockControlEnabled, call.body)
    return order
  }
  put(`${base}/editAppointmentTime`, (call) => {
    const order = readReschedule(call)
    if (call.body.appointmentTime === order.appointmentTime) return new FullAnswer({ msg: '您当前选择的时间段与预约时间一致,请重新修改时间' })
    // Measured from the time booked now, not from the new one.
    if (hoursUntil(order) < 24) return { needPay: true, adjustmentAmount: fee, message: '改约需支付调度费' }
    reschedule(order, call.body)
    return { needPay: false, message: '改约成功' }
  })
  post(`${base}/confirmReschedulePay`, (call) => {
    const order = readReschedule(call)
    // The new time waits in the callback; until the fee is paid, the order keeps its old one.
    return chargeForChange(order, () => reschedule(order, call.body))
  })

  function refund(order: StoredServiceOrder) {
    const hours = hoursUntil(order)
    // For 200 yuan, the deduction is 0 at 30 hours before the visit, 20 at 5 hours and 60 at 1
    // hour. Orders paid by card deduct nothing; `applyRefund` asks for the fixed fee instead if
    // less than 24 hours are left.
    const deduction = isPaidByCard(order) || hours >= 24 ? 0 : roundToCents(order.realMoney * (hours >= 2 ? 0.1 : 0.3))
    closeChangeFees(world, order)
    countVisit(world, order, -1)
    tellWorkerAboutChange(world, '客户取消了订单', order)
    const card = cardsOf(world).find(({ id }) => id === order.cardOrderId)
    // Gives back the use that `addByPackage` spent, under the same service name.
    if (card) card.used[order.serviceName!]--
    // The money is split in two: of 200 yuan with a deduction of 20, `finallyRealMoney` is 20 and
    // `refundMoney` 180.
    Object.assign(order, {
      appointmentStatus: '9', payStatus: '5', finallyRealMoney: deduction, refundMoney: roundToCents(order.realMoney - deduction),
      movedAt: Date.now(),
    })
  }
  function readRefund(call: Call) {
    const order = ownOrder(world, call, call.body.orderId)
    if (!isAwaited(order)) throw new Refusal('当前订单不可退款')
    if (order.channelCode === 'OFFLINE') throw new Refusal('线下结算订单请联系客服处理')
    if (!call.body.refundReason) throw new Refusal('请选择退款原因')
    return order
  }
  post(`${base}/applyRefund`, (call) => {
    const order = readRefund(call)
    if (isPaidByCard(order) && hoursUntil(order) < 24) return { needPay: true, adjustmentAmount: fee, message: '退券需支付手续费' }
    refund(order)
    return { needPay: false, message: '退款申请提交成功' }
  })
  post(`${base}/confirmRefundPay`, (call) => {
    const order = readRefund(call)
    return chargeForChange(order, () => refund(order))
  })

  put(base, (call) => {
    const { id, ratingStars, commentTags = '', commentContent = '' } = call.body
    const order = ownOrder(world, call, id)
    if (!['5', '7', '8'].includes(order.appointmentStatus)) throw new Refusal('服务完成后才能评价')
    if (order.ratingStars) throw new Refusal('您已评价过该订单')
    // Written as a negated range so that a missing rating is refused as well, since comparing
    // `undefined` gives false.
    if (!(ratingStars >= 1 && ratingStars <= 5)) throw new Refusal('请先评分')
    const review = { ratingStars, commentTags, commentContent, commentTime: dayjs().format(timeFormat) }
    // A review also moves an order from '7' or '8' to '5'.
    Object.assign(order, { ...review, appointmentStatus: '5' })
    const { menuId = '', serviceMenuName } = order
    catalogueOf(world).reviews.unshift({ ...review, menuId, serviceMenuName, nickName: call.user.nickName ?? '' })
  })
}

function charge(order: StoredServiceOrder, adjustmentAmount: number, more: Partial<StoredAdjustment>) {
  // The second charge on an order gets the order's id followed by '02'. These ids stay unique only
  // as long as no entry is removed from the list.
  const id = `${order.id}${String(order.priceAdjustments.length + 1).padStart(2, '0')}`
  order.priceAdjustments.push({
    ...more, id, orderId: order.id, adjustmentAmount, realMoney: adjustmentAmount, payStatus: '1', createTime: dayjs().format(timeFormat),
  })
  return { priceAdjustmentsId: id, adjustmentAmount }
}

function extraPayments({ world, get, post }: Sandbox) {
  const base = '/app/biz/benefit/servicePriceAdjustments'
  // Returns the order along with the adjustment, because the payment needs the order's owner and
  // service name.
  function findOwnPayment({ user }: Call, id: unknown) {
    const found = serviceOrdersOf(world).filter(({ userId }) => userId === user.userId)
      .flatMap(order => order.priceAdjustments.map(adjustment => ({ order, adjustment })))
      .find(({ adjustment }) => adjustment.id === String(id))
    if (!found) throw new Refusal('补差价订单不存在')
    return found
  }

  post(base, (call) => {
    const { orderId, adjustmentAmount, reason, otherReason } = call.body
    const order = ownOrder(world, call, orderId)
    // Text that isn't a number becomes NaN, which fails the range check below.
    const amount = roundToCents(Number(adjustmentAmount))
    if (!['4', '5', '7'].includes(order.appointmentStatus)) throw new Refusal('当前订单不可补差价')
    if (!(amount > 0 && amount < 10000) || !reason) throw new Refusal('请填写补差价金额和原因')
    return charge(order, amount, { reason, otherReason }).priceAdjustmentsId
  })
  get(`${base}/:id`, call => findOwnPayment(call, call.params.id).adjustment)
  get(`${base}/pay`, (call) => {
    const { order, adjustment } = findOwnPayment(call, call.query.priceAdjustmentsId)
    if (adjustment.payStatus === '2') throw new Refusal('订单状态已变化，该费用无需支付')
    // Without a stored callback this was an ordinary extra charge, and the worker is told. With
    // one, the change is made if the visit is still awaited. Otherwise the order has moved on
    // since the fee was requested, and the fee is returned after 30 seconds.
    const onPaid = ({ payChannel, channelCode, payTime }: Payment) => {
      Object.assign(adjustment, { payStatus: '3', payWay: payChannel, channelCode, payTime })
      if (!adjustment.onPaid) tellWorkerAboutChange(world, '客户已补差价', order)
      else if (isAwaited(order)) adjustment.onPaid()
      else setTimeout(giveBack, 30_000).unref()
    }
    function giveBack() {
      adjustment.payStatus = '4'
      tellResident(world, '费用已退回', order)
    }
    return startPayment(world, {
      orderNo: adjustment.id, userId: order.userId, subject: `${order.serviceName} · 补差价`, amount: adjustment.realMoney,
      // Reads the stored status at each call, so it reflects a payment made since this one was
      // started.
      isPaid: () => adjustment.payStatus === '3', onPaid,
    }, call.query, call.origin)
  })
}
