import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /app/laundryServiceOrder/list': { query: { pageNum: 'number', pageSize: 'number', orderStatus: 'text' } },
  'GET /app/laundryServiceOrder/communityService': { query: { communityId: 'id' } },
  'POST /app/laundryServiceOrder/order/create': {
    body: {
      contactName: 'text', contactPhone: 'text', serviceType: 'text', roomNo: 'text', remark: 'text', communityId: 'id', feeItemList: 'list',
      clothingAmount: 'number', doorDeliveryFee: 'number', orderMoney: 'number',
    },
  },
}
