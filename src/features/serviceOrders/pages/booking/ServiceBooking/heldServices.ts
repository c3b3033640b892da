import type { ServiceOrder } from '@/api/serviceOrder'
import { createUserOrder, type NewServiceOrder } from '@/features/serviceOrders/api/serviceOrder'
import { dueOf, visitName } from '@/features/serviceOrders/orderPayment'
import { listUnpaidOrders, serviceOrders } from '@/features/serviceOrders/serviceOrders'
import type { HeldOrders } from '@/features/serviceOrders/useHeldOrder'

export const heldServices: HeldOrders<ServiceOrder, NewServiceOrder> = {
  name: 'service-order',
  orders: serviceOrders,
  identifyBy: ['specificationId', 'appointmentTime', 'address', 'contactPerson', 'contactPhone', 'remark', 'userCouponId'],
  // Two orders count as equal even if their pictures differ, because a picture's URL changes each time the service loads.
  filledByApp: ['coverImageUrl'],
  nameOf: visitName,
  list: listUnpaidOrders,
  create: createUserOrder,
  giveUp: ({ id }) => serviceOrders.cancel({ id, cancelReason: '4', otherReason: '修改预约信息，重新下单' }),
  paidBy: ({ id, channelCode, payTime, appointmentTime, ...order }) =>
    ({ orderId: id, amount: dueOf(order), payChannel: channelCode, paidAt: payTime, extra: { appointmentTime } }),
}
