import type { Calls } from '../../listen.ts'

const order = '/app/biz/benefit/userOrder'
const adjustment = '/app/biz/benefit/servicePriceAdjustments'
const payWay = { payChannel: 'number', channelCode: 'text', code: 'text' } as const
const newTime = { id: 'id', appointmentTime: 'text', appointmentDate: 'text', slotConfigId: 'id', appointmentStatus: 'text' } as const
const refund = { orderId: 'id', refundReason: 'text', otherReason: 'text', refundAmount: 'number', cardOrderId: 'id' } as const

export const calls: Calls = {
  [`GET ${order}/list`]: { query: { userId: 'id', pageNum: 'number', pageSize: 'number', appointmentStatus: 'text' } },
  [`GET ${order}/:id`]: {},
  [`GET ${order}/getSpecificationById`]: { query: { specificationId: 'id' } },
  [`GET ${order}/availableCoupons`]: { query: { serviceId: 'id', specificationId: 'id', orderAmount: 'number' } },
  [`POST ${order}`]: {
    body: {
      addressLatitude: 'id', addressLongitude: 'id', addressId: 'id', userId: 'id', menuId: 'id', serviceMenuName: 'text', serviceId: 'id',
      specificationId: 'id', serviceName: 'text', contactPerson: 'text', contactPhone: 'text', address: 'text', appointmentTime: 'text',
      appointmentDate: 'text', slotConfigId: 'id', prepayment: 'number', appointmentStatus: 'text', remark: 'text', payStatus: 'text',
      coverImageUrl: 'text', orderMoney: 'number', realMoney: 'number', userCouponId: 'id',
    },
  },
  [`PUT ${order}`]: {
    body: {
      id: 'id', appointmentStatus: 'text', userId: 'id', commentTime: 'text', ratingStars: 'number', commentTags: 'text', commentContent: 'text',
    },
  },
  [`GET ${order}/pay`]: { query: { orderId: 'id', ...payWay } },
  [`GET ${order}/cancelOrderByZero`]: { query: { orderId: 'id' } },
  [`POST ${order}/cancelOrder`]: { body: { id: 'id', cancelReason: 'text', otherReason: 'text' } },
  [`PUT ${order}/editAppointmentTime`]: { body: newTime },
  [`POST ${order}/confirmReschedulePay`]: { body: newTime },
  [`GET ${order}/:id/refund-change-preview`]: {},
  [`POST ${order}/applyRefund`]: { body: refund },
  [`POST ${order}/confirmRefundPay`]: { body: refund },
  [`POST ${adjustment}`]: {
    body: {
      orderId: 'id', adjustmentAmount: 'number', reason: 'text', otherReason: 'text', realMoney: 'number', payWay: 'text', payTime: 'text',
    },
  },
  [`GET ${adjustment}/:id`]: {},
  [`GET ${adjustment}/pay`]: { query: { priceAdjustmentsId: 'id', ...payWay } },
  [`GET ${order}/serviceCommentList`]: { query: { menuId: 'id', type: 'text', pageNum: 'number', pageSize: 'number' } },
  [`GET ${order}/serviceCommentStarCount`]: { query: { menuId: 'id' } },
  'GET /app/service/:id/availableSlots': { query: { appointmentDate: 'text' } },
}
