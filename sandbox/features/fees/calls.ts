import type { Calls } from '../../listen.ts'

const selection = { houseId: 'text', billIds: 'list' } as const

export const calls: Calls = {
  'GET /app/pfpHouseBill/summary': { query: { communityId: 'id' } },
  'GET /app/pfpHouseBill/list': { query: { houseId: 'id', payStatus: 'number', pageSize: 'number' } },
  'GET /app/pfpHouseBill/paymentRecordList': { query: { houseId: 'id', pageNum: 'number', pageSize: 'number' } },
  'GET /app/pfpHouseBill/:id': {},
  'POST /app/pfpPaymentRecord/order/payInfo': { body: { ...selection, couponId: 'text' } },
  'POST /app/pfpPaymentRecord/order/payInfo/coupon': { body: selection },
  'POST /app/pfpPaymentRecord/order': {
    query: { code: 'text' }, body: { ...selection, payMethod: 'text', useBalance: 'flag', userCouponId: 'text' },
  },
  'GET /app/pfpPaymentRecord/status': { query: { houseId: 'id', outTradeNo: 'text' } },

  'GET /app/propertyPay/myHouses': {},
  'GET /app/propertyPay/unpaidBills': { query: { houseId: 'id', year: 'number' } },
  'GET /app/propertyPay/billDetail': { query: { billId: 'id' } },
  'POST /app/propertyPay/cratePayRecord': { body: { billIds: 'list' } },
  'GET /app/propertyPay/pay': { query: { orderId: 'id', channelCode: 'text' } },
  'GET /app/propertyPay/list': {},
  'GET /app/propertyPay/:id': {},
}
