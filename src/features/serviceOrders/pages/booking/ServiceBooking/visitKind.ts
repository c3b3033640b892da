/*
 * Describes service visits to the shared handling of orders that must be paid in time: how they
 * are compared, created, cancelled, named and shown. The functions only read the orders passed to
 * them; the work on the server goes through serviceOrders, createUserOrder and the slot query.
 */
import { quietly } from '@/api/failures'
import { getServiceAvailableSlots, type ServiceOrder } from '@/api/serviceOrder'
import { createUserOrder, visitCancelReasons, type NewServiceOrder } from '@/features/serviceOrders/api/serviceOrder'
import { dueOf, serviceOrderResultActions } from '@/features/serviceOrders/orderPayment'
import { listUnpaidOrders, serviceOrders } from '@/features/serviceOrders/serviceOrders'
import type { TimedOrderKind } from '@/features/serviceOrders/useTimedOrderToPay'
import { joinTexts } from '@/utils/shapes'

/** If the slots can't be loaded, the server decides when it gets the order. */
async function isSoldOut({ serviceId = '', appointmentDate = '', slotConfigId }: NewServiceOrder) {
  // An order without a slot skips the request and counts as bookable.
  if (!slotConfigId) return false
  const { slots } = await quietly(() => getServiceAvailableSlots(serviceId, appointmentDate)).catch(() => ({ slots: [] }))
  return slots.some(slot => slot.slotConfigId === slotConfigId && slot.soldOut)
}

export const visitKind: TimedOrderKind<NewServiceOrder, ServiceOrder> = {
  name: 'service-order',
  noun: '预约',
  orders: serviceOrders,
  identifyBy: ['specificationId', 'appointmentTime', 'address', 'contactPerson', 'contactPhone', 'remark', 'userCouponId'],
  // Two orders count as equal even if their pictures differ, because a picture's URL changes each time the service loads.
  filledByApp: ['coverImageUrl'],
  list: listUnpaidOrders,
  create: createUserOrder,
  // A full slot is no obstacle if the earlier order is for the same hour, because that order may
  // hold the place itself. In that case the slots aren't even requested.
  async findObstacle(wanted, earlier) {
    const hasHour = earlier.appointmentTime === wanted.appointmentTime
    return !hasHour && await isSoldOut(wanted) ? '该时段已约满，请重新选择上门时间' : undefined
  },
  cancel: ({ id }) => serviceOrders.cancel({ id, cancelReason: visitCancelReasons.other, otherReason: '重新下单' }),
  paidBy: ({ id, channelCode, payTime, appointmentTime, ...order }) =>
    ({ number: id, amount: dueOf(order), payChannel: channelCode, paidAt: payTime, extra: { appointmentTime } }),
  // Only the first ten characters of the time count, so 13:00-14:00 and 15:00-16:00 on one day,
  // with the same option and address, are the same occasion.
  occasionOf: ({ specificationId, appointmentTime, address }) => [specificationId, appointmentTime?.slice(0, 10), address],
  thingOf: ({ serviceId }) => serviceId,
  describe: ({ serviceName, specificationName, appointmentTime }: Partial<ServiceOrder>) =>
    joinTexts(serviceName, specificationName, appointmentTime),
  amountOf: dueOf,
  pageOf: number => serviceOrderResultActions(number).primaryAction,
}
