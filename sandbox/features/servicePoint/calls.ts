import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const filter = {
  phonenumber: 'text', orderCode: 'text', payStatus: 'text', servicePointName: 'text', 'params[beginTime]': 'text', 'params[endTime]': 'text',
} as const
const order = '/app/biz/charge/order'

export const calls: Calls = {
  'GET /app/biz/charge/servicePoint/:id': {},
  [`GET ${order}/availableCoupons`]: { query: { servicePointId: 'id', couponUseScope: 'text', orderAmount: 'number' } },
  [`GET ${order}/pay`]: {
    query: {
      servicePointId: 'id', orderMoney: 'number', payChannel: 'number', payChannelCode: 'text', userCouponId: 'id', couponUseScope: 'text',
      remark: 'text', code: 'text',
    },
  },
  [`GET ${order}/:orderCode`]: {},
  [`GET ${order}/cancelPending`]: { query: { orderCode: 'text' } },
  [`GET ${order}/myPage`]: { query: { ...page, payStatus: 'text' } },
  'GET /app/biz/chargeOrder/list': { query: { ...page, ...filter } },
  'GET /app/biz/chargeOrder/summary': { query: filter },
  'POST /app/biz/chargeOrder/refund': { body: { orderCode: 'text', refundAmount: 'number', refundReason: 'text' } },
  'GET /app/biz/chargeOrder/refundList': { query: { ...page, orderId: 'id' } },
  'GET /app/rms/list': { query: { ...page, userId: 'id', payStatus: 'text' } },
}
