/*
 * Defines how visits are labelled, paid, cancelled and expired, and how a user books one again.
 * `timedOrders` turns the rules and server calls given here into the shared handling of orders
 * with a payment deadline. The other functions query the server for the signed-in user.
 */
import { findRow } from '@/api/findRow'
import { isServiceOrderOver, visitStates, type ServiceOrder } from '@/api/serviceOrder'
import { toast } from '@/platform/dialogs'
import { push, createPageCheck } from '@/platform/pages'
import { store } from '@/store'
import { statusTable } from '@/utils/statusTable'
import { cancelUserOrder, cancelUserOrderByZero, getUserOrder, getUserOrderSpecificationById, listUserOrders } from './api/serviceOrder'
import { isBooked } from './orderPayment'
import { timedOrders } from './timedOrders'

/**
 * Several states share a label: the user sees "待服务" for paid, accepted and waiting visits alike,
 * so code must compare states, not labels.
 */
export const serviceOrderStatus = statusTable({
  [visitStates.cancelled]: ['已取消', 'text-grey'],
  [visitStates.unpaid]: ['待支付', 'error'],
  [visitStates.paid]: ['待服务', 'primary'],
  [visitStates.accepted]: ['待服务', 'primary'],
  [visitStates.inService]: ['服务中', 'warning'],
  [visitStates.completed]: ['已完成', 'success'],
  [visitStates.waiting]: ['待服务', 'primary'],
  [visitStates.toBeReviewed]: ['待评价', 'primary'],
  [visitStates.finished]: ['已完成', 'success'],
  [visitStates.refunding]: ['退款中', 'primary'],
  [visitStates.refunded]: ['已退款', 'text-grey'],
})

/** The states of a paid visit before the worker has come. */
export const statesBeforeVisit = [visitStates.paid, visitStates.accepted, visitStates.waiting]
export const reviewableStates = [visitStates.completed, visitStates.toBeReviewed]

export const serviceOrders = timedOrders<ServiceOrder>({
  payment: 'service-order',
  get: getUserOrder,
  isWaiting: ({ appointmentStatus }) => appointmentStatus === visitStates.unpaid,
  // An order that is over doesn't count as paid here, even if it was booked.
  isPaid: order => isBooked(order) && !isServiceOrderOver(order),
  cancel: cancelUserOrder,
  expire: cancelUserOrderByZero,
  expired: '订单已超时',
})
export const { isUnpaid, isPayable, reloadOrExpire: askUnpaidOrder } = serviceOrders

/** The server may return orders of other users. */
export async function listUnpaidOrders() {
  const { userId } = store.userInfo
  const { rows } = await listUserOrders({ userId, pageNum: 1, pageSize: 50, appointmentStatus: visitStates.unpaid })
  // An order without a `userId` is kept as the user's own.
  return rows.filter(order => (order.userId ?? userId) === userId)
}

export async function findVisitOf(cardId: string, appointmentStatus: string) {
  const { userId } = store.userInfo
  const visit = await findRow(page => listUserOrders({ ...page, userId, appointmentStatus }), ({ cardOrderId }) => cardOrderId === cardId)
  // If no visit matches, the card order's own id comes back, so callers can't take the result for
  // a visit's id.
  return visit?.id ?? cardId
}

export interface ReorderInfo {
  /** The id of the earlier order. */
  ids: string
  type: true
  serviceId: string
  specificationId: string
}

export async function orderAgain({ id, enabled, specificationId = '', serviceId = '', serviceMenuName, menuId }: ServiceOrder) {
  if (enabled === 'N') return toast('商品已下架')
  // Created before the request, so it can tell afterwards whether the user has left the page
  // meanwhile.
  const isOnTop = createPageCheck()
  // The answer isn't used, but a failed request throws and so keeps the booking page from opening.
  await getUserOrderSpecificationById(specificationId)
  if (!isOnTop()) return
  const info: ReorderInfo = { ids: id, type: true, serviceId, specificationId }
  void push('/pagesOrder/pay/index', { info: JSON.stringify(info), menuName: serviceMenuName, menuId })
}
