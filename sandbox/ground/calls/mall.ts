import type { Calls } from '../../callSpec.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/ecommerce/mall/goods/recommend': { query: page, answer: 'id name price otPrice tags sales hot image' },
  'GET /app/ecommerce/mall/order/list': {
    query: { ...page, status: 'text' },
    answer: `id|orderId orderNo status|orderStatus|state|orderState createTime|orderTime|purchaseTime|addTime refundStatus|refund_status
      orderInfoList productName|goodsName|name image|imgUrl|picUrl|cover payNum|count|num|quantity payPrice`,
  },
}
