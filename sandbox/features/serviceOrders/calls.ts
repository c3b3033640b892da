/*
 * Lists the calls for service orders and their price adjustments as plain data. Each key is an
 * HTTP method and a path, and each value gives the kinds of the query or body fields and the names
 * of the answer's fields. Field groups used by several calls are constants, so that calls which
 * must accept the same input can't drift apart.
 */
import { paymentFields } from '../../ground/calls/paymentFields.ts'
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Has no slash at the end, because the keys below use it both alone, as in the POST and PUT calls,
 * and with a suffix such as `/list`.
 */
const order = '/app/biz/benefit/userOrder'
const adjustment = '/app/biz/benefit/servicePriceAdjustments'
/**
 * Spread into the `pay` calls of both orders and adjustments. `as const` keeps the kinds as
 * literal types; otherwise they would widen to `string`.
 */
const payWay = { payChannel: 'number', channelCode: 'text', code: 'text' } as const
/**
 * Both steps of a change of time take these fields. When `editAppointmentTime` answers `needPay`,
 * `confirmReschedulePay` needs the new time again, because the first call hasn't stored it.
 */
const newTime = { id: 'id', appointmentTime: 'text', appointmentDate: 'text', slotConfigId: 'id', appointmentStatus: 'text' } as const
/**
 * Shared by `applyRefund` and `confirmRefundPay` for the same reason: the second call has to
 * repeat the request that the first one answered with `needPay`.
 */
const refund = { orderId: 'id', refundReason: 'text', otherReason: 'text', refundAmount: 'number', cardOrderId: 'id' } as const

/**
 * Answer names are separated by white space, so the line breaks inside the longer strings mean
 * nothing. Names from nested objects stand in the same flat list: `slots` is followed by fields
 * such as `slotLabel` and `remaining`. A fee links three calls: a confirm call answers
 * `priceAdjustmentsId`, the adjustment's `pay` call takes it in its query, and the adjustment's
 * own GET call takes it in the path and answers `payStatus`.
 */
export const calls: Calls = {
  [`GET ${order}/list`]: {
    query: { ...pageFields, userId: 'id', appointmentStatus: 'text' },
    answer: `id appointmentStatus createTime coverImageUrl serviceName appointmentTime address orderMoney realMoney ratingStars
      adjustmentAmount enabled specificationId serviceMenuName menuId`,
  },
  [`GET ${order}/:id`]: {
    answer: `id appointmentStatus payStatus payTimeOutCountDown orderMoney realMoney refundMoney finallyRealMoney enabled title
      coverImageUrl serviceId specificationId specificationName serviceMenuName menuId stockControlEnabled appointmentTime address
      addressLatitude addressLongitude contactPerson contactPhone remark couponReason couponMoney createTime userName payWay channelCode
      orderMethod cardOrderId ratingStars commentContent commentTime employeeSignInTime employeeNickName employeePhone priceAdjustments
      adjustmentAmount reason otherReason`,
  },
  [`GET ${order}/getSpecificationById`]: { query: { specificationId: 'id' }, answer: 'chargesValue title serviceId' },
  [`GET ${order}/availableCoupons`]: {
    query: { serviceId: 'id', specificationId: 'id', orderAmount: 'number' },
    answer: `id couponName usable unusableReason couponStatusLabel minAmount useScopeLabel couponTypeLabel faceValue discountRate
      discountAmount expireTime`,
  },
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
      id: 'id', appointmentStatus: 'text', userId: 'id',
      commentTime: 'text', ratingStars: 'number', commentTags: 'text', commentContent: 'text',
    },
  },
  [`GET ${order}/pay`]: { query: { orderId: 'id', ...payWay }, answer: paymentFields },
  [`GET ${order}/cancelOrderByZero`]: { query: { orderId: 'id' } },
  [`POST ${order}/cancelOrder`]: { body: { id: 'id', cancelReason: 'text', otherReason: 'text' } },
  [`PUT ${order}/editAppointmentTime`]: { body: newTime, answer: 'needPay adjustmentAmount message' },
  [`POST ${order}/confirmReschedulePay`]: { body: newTime, answer: 'priceAdjustmentsId adjustmentAmount' },
  [`GET ${order}/:id/refund-change-preview`]: { answer: 'modelName refundHint rescheduleHint refundRules rescheduleRules' },
  [`POST ${order}/applyRefund`]: { body: refund, answer: 'needPay adjustmentAmount message' },
  [`POST ${order}/confirmRefundPay`]: { body: refund, answer: 'priceAdjustmentsId adjustmentAmount' },
  [`POST ${adjustment}`]: {
    body: {
      orderId: 'id', adjustmentAmount: 'number', reason: 'text', otherReason: 'text', realMoney: 'number', payWay: 'text', payTime: 'text',
    },
  },
  [`GET ${adjustment}/:id`]: { answer: 'id payStatus' },
  [`GET ${adjustment}/pay`]: { query: { priceAdjustmentsId: 'id', ...payWay }, answer: paymentFields },
  'GET /app/service/:id/availableSlots': {
    query: { appointmentDate: 'text' },
    answer: 'appointmentDate slots slotConfigId slotLabel startTime remaining soldOut',
  },
}
