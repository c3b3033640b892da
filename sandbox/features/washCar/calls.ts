import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const payment = { orderId: 'id', payChannel: 'number', channelCode: 'text' } as const

export const calls: Calls = {
  'GET /app/serviceWashCarDevice/queryWashCarDeviceByMachineno': { query: { machineno: 'text' } },
  'GET /biz/serviceWashCarDevice/:id': {},
  'GET /app/serviceWashCarOrder/list': { query: { ...page, payStatus: 'text' } },
  'GET /app/serviceWashCarOrder/queryByOrderNo': { query: { orderNo: 'text' } },
  'POST /app/serviceWashCarOrder/order/create': {
    body: {
      amount: 'number', payChannelCode: 'text', machineno: 'text', runTime: 'number', washCarType: 'text', selfWashDeviceMachineno: 'text',
      userCouponId: 'id',
    },
  },
  // Where a package takes WeChat's login code among the fields, a wash takes it in the address.
  'POST /app/serviceWashCarOrder/pay': { query: { code: 'text' }, form: payment },
  'POST /app/coupon/statusInner': {
    body: { phonenumber: 'text', couponId: 'id', changeType: 'text', usedOrderId: 'number', usedOrderType: 'text' },
  },
  'GET /app/serviceWashCarPackage/list': { query: page },
  'GET /app/serviceWashCarPackageOrder/list': { query: { ...page, orderByColumn: 'text', isAsc: 'text' } },
  'GET /app/serviceWashCarPackageOrder/queryByOrderNo': { query: { orderNo: 'text' } },
  'POST /app/serviceWashCarPackageOrder/order/create': { body: { packageId: 'id', userCouponId: 'id' } },
  'POST /app/serviceWashCarPackageOrder/pay': { form: { ...payment, code: 'text' } },
  'POST /app/serviceWashCarOrder/order/startByPackage': { body: { packageOrderId: 'id', machineno: 'text', runTime: 'number' } },
}
