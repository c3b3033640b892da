/*
 * Describes the calls for washing machines, single washes, wash packages and coupon use, with the
 * fields they take and answer. Single washes and packages follow the same path: create an order,
 * pay for it, then look it up by its order number. A package adds one more call, which starts a
 * wash against its remaining uses.
 */
import { orderPaymentFields } from '../../ground/calls/paymentFields.ts'
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by the two pay calls, which differ in where `code` travels: in the query for a single
 * wash, in the form for a package. The wash handler merges query and body for this reason, while
 * the package handler passes on the body alone.
 */
const payment = { orderId: 'id', payChannel: 'number', channelCode: 'text' } as const

/**
 * Where a name has the form `orderId|id`, the package handler answers with the first one, as it
 * does with `payableMoney`. In `startByPackage` the length of the wash comes from the machine's
 * own record, not from the `runTime` that is sent.
 */
export const calls: Calls = {
  'GET /app/serviceWashCarDevice/queryWashCarDeviceByMachineno': {
    query: { machineno: 'text' },
    answer: 'id machineno status type unitPrice comboWashAmount runTime remark selfWashDeviceMachineno address',
  },
  'GET /biz/serviceWashCarDevice/:id': {
    answer: 'id machineno status type unitPrice comboWashAmount runTime remark selfWashDeviceMachineno address',
  },
  'GET /app/serviceWashCarOrder/list': {
    query: { ...pageFields, payStatus: 'text' },
    answer: 'orderNo payStatus machineType machineno createTime amount',
  },
  'GET /app/serviceWashCarOrder/queryByOrderNo': {
    query: { orderNo: 'text' },
    answer: `orderNo payStatus payTime payType machineType machineno washCarType runTime amount userName createTime transacaCode
      finishTime`,
    maybeFlat: true,
  },
  'POST /app/serviceWashCarOrder/order/create': {
    body: {
      amount: 'number', payChannelCode: 'text', machineno: 'text', runTime: 'number', washCarType: 'text', selfWashDeviceMachineno: 'text',
      userCouponId: 'id',
    },
    answer: 'id orderNo payStatus',
  },
  // `code` is WeChat's login code.
  'POST /app/serviceWashCarOrder/pay': { query: { code: 'text' }, form: payment, answer: orderPaymentFields },
  'POST /app/coupon/statusInner': {
    body: { phonenumber: 'text', couponId: 'id', changeType: 'text', usedOrderId: 'number', usedOrderType: 'text' },
  },
  'GET /app/serviceWashCarPackage/list': {
    query: pageFields,
    answer: 'id packageName salePrice outdoorTimes indoorTimes outdoorDeviceNames indoorDeviceNames',
  },
  'GET /app/serviceWashCarPackageOrder/list': {
    query: { ...pageFields, orderByColumn: 'text', isAsc: 'text' },
    answer: `id orderNo packageName payStatus payTime payAmount outdoorTotalTimes outdoorRemainTimes indoorTotalTimes indoorRemainTimes
      outdoorDevices indoorDevices`,
    ordered: true,
  },
  'GET /app/serviceWashCarPackageOrder/queryByOrderNo': {
    query: { orderNo: 'text' }, answer: 'orderNo payStatus payTime', maybeFlat: true,
  },
  'POST /app/serviceWashCarPackageOrder/order/create': {
    body: { packageId: 'id', userCouponId: 'id' },
    answer: 'orderId|id payableMoney|payAmount payRoute needOnlinePay',
  },
  'POST /app/serviceWashCarPackageOrder/pay': { form: { ...payment, code: 'text' }, answer: orderPaymentFields },
  'POST /app/serviceWashCarOrder/order/startByPackage': {
    body: { packageOrderId: 'id', machineno: 'text', runTime: 'number' },
    answer: 'orderNo',
  },
}
