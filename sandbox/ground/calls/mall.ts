import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/ecommerce/mall/goods/recommend': { query: page, answer: 'id name price otPrice tags sales hot image' },
  'GET /app/ecommerce/mall/order/list': {
    query: { ...page, status: 'text' },
    answer: `id orderNo status createTime payTime refundStatus|refund_status orderInfoList productName|goodsName
      image|imgUrl|picUrl|cover payNum|count|num|quantity totalNum payPrice`,
  },
}
