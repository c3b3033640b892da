/*
 * Tells the shared handling of held orders how to list, create, compare and cancel service orders.
 * Its main decision is whether an earlier unpaid order blocks a new one, which depends on their
 * coupon, their hour and the free slots.
 */
import { quietly } from '@/api/request'
import { getServiceAvailableSlots, type ServiceOrder } from '@/api/serviceOrder'
import { createUserOrder, type NewServiceOrder } from '@/features/serviceOrders/api/serviceOrder'
import { dueOf } from '@/features/serviceOrders/orderPayment'
import { listUnpaidOrders, serviceOrders } from '@/features/serviceOrders/serviceOrders'
import type { HeldOrders } from '@/features/serviceOrders/useHeldOrder'

/** If the slots can't be loaded, the server decides when it gets the order. */
async function isSoldOut({ serviceId = '', appointmentDate = '', slotConfigId }: NewServiceOrder) {
  // Without a slot there is nothing to look up, so no request is made.
  if (!slotConfigId) return false
  const { slots } = await quietly(() => getServiceAvailableSlots(serviceId, appointmentDate)).catch(() => ({ slots: [] }))
  return slots.some(slot => slot.slotConfigId === slotConfigId && slot.soldOut)
}

export const heldServices: HeldOrders<ServiceOrder, NewServiceOrder> = {
  name: 'service-order',
  orders: serviceOrders,
  identifyBy: ['specificationId', 'appointmentTime', 'address', 'contactPerson', 'contactPhone', 'remark', 'userCouponId'],
  // Two orders count as equal even if their pictures differ, because a picture's URL changes each time the service loads.
  filledByApp: ['coverImageUrl'],
  needOf: ({ appointmentTime }) => String(appointmentTime),
  isForSame: (wanted, { serviceId }) => !serviceId || serviceId === wanted.serviceId,
  list: listUnpaidOrders,
  create: createUserOrder,
  // True if the new order needs what the earlier one holds. With the same hour that is the coupon,
  // or a place in a full slot. With another hour it is the coupon alone, and only while that hour
  // is free, so the earlier order isn't given up for a visit that can't be booked.
  async needs(wanted, { appointmentTime, userCouponId }) {
    const hasCoupon = Boolean(wanted.userCouponId) && wanted.userCouponId === userCouponId
    const hasHour = wanted.appointmentTime === appointmentTime
    return hasHour ? hasCoupon || isSoldOut(wanted) : hasCoupon && !await isSoldOut(wanted)
  },
  findObstacle: async (wanted, { appointmentTime }) =>
    wanted.appointmentTime !== appointmentTime && await isSoldOut(wanted) ? '该时段已约满，请重新选择上门时间' : undefined,
  giveUp: id => serviceOrders.cancel({ id, cancelReason: '4', otherReason: '修改预约信息，重新下单' }),
  paidBy: ({ id, channelCode, payTime, appointmentTime, ...order }) =>
    ({ orderId: id, amount: dueOf(order), payChannel: channelCode, paidAt: payTime, extra: { appointmentTime } }),
}
