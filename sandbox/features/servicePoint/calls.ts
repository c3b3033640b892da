/*
 * Describes the requests for service points, charge orders, their refunds and catering orders as
 * plain data, without handling them. Each key joins a method and a path, and its value names the
 * fields of the query or body with their types, and the fields of the answer as one text separated
 * by spaces. Fields that several calls share are kept in constants above the table.
 */
import { orderPaymentFields } from '../../ground/calls/paymentFields.ts'
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * The list and the summary of charge orders both use this, so a filter added here applies to both.
 * The names with brackets are complete field names, not nested objects.
 */
const filter = {
  'phonenumber': 'text', 'orderCode': 'text', 'payStatus': 'text', 'servicePointName': 'text',
  'params[beginTime]': 'text', 'params[endTime]': 'text',
} as const
const order = '/app/biz/charge/order'

/**
 * Inserted into longer answer texts, so the names need the same separation by spaces.
 */
const amounts = 'orderMoney couponMoney realMoney'

export const calls: Calls = {
  'GET /app/biz/charge/servicePoint/:id': { answer: 'name areaName couponUseScope' },
  [`GET ${order}/availableCoupons`]: {
    query: { servicePointId: 'id', couponUseScope: 'text', orderAmount: 'number' },
    answer: 'id couponName usable unusableReason minAmount expireTime faceValue discountRate discountAmount',
  },
  [`GET ${order}/pay`]: {
    query: {
      servicePointId: 'id', orderMoney: 'number', payChannel: 'number', payChannelCode: 'text', userCouponId: 'id', couponUseScope: 'text',
      remark: 'text', code: 'text',
    },
    answer: orderPaymentFields,
  },
  [`GET ${order}/:orderCode`]: { answer: 'payStatus orderCode' },
  [`GET ${order}/cancelPending`]: { query: { orderCode: 'text' } },
  [`GET ${order}/myPage`]: {
    query: { ...pageFields, payStatus: 'text' },
    answer: `id servicePointName areaName orderCode createTime payTime remark payStatus ${amounts}`,
  },
  'GET /app/biz/chargeOrder/list': {
    query: { ...pageFields, ...filter },
    answer: `id orderCode phonenumber createTime payTime areaName servicePointName ${amounts} couponReason refundMoney payStatus
      remark payWay orderMethod channelCode`,
  },
  'GET /app/biz/chargeOrder/summary': {
    query: filter,
    answer: `orderMoney|totalOrderMoney|orderMoneySum couponMoney|totalCouponMoney|couponMoneySum realMoney|totalRealMoney|realMoneySum
      refundMoney|totalRefundMoney|refundMoneySum`,
  },
  'POST /app/biz/chargeOrder/refund': { body: { orderCode: 'text', refundAmount: 'number', refundReason: 'text' } },
  'GET /app/biz/chargeOrder/refundList': {
    query: { ...pageFields, orderId: 'id' },
    answer: `refundNo|refundCode|id refundStatus refundAmount|refundMoney|amt refundReason|reason createTime|applyTime|time
      processTime|finishTime failMsg|failReason`,
  },
  'GET /app/rms/list': {
    query: { ...pageFields, userId: 'id', payStatus: 'text' },
    answer: 'id status statusName regionName canteenName stallName dishName qty mealDate deliveryType payAmount totalAmount',
  },
}
