/*
 * Describes the paged calls for recommended goods and for the user's mall orders. The order's
 * answer lists several spellings of one field joined by `|`, such as `id|orderId`.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/ecommerce/mall/goods/recommend': { query: pageFields, answer: 'id name price otPrice tags sales hot image' },
  'GET /app/ecommerce/mall/order/list': {
    query: { ...pageFields, status: 'text' },
    answer: `id|orderId orderNo status|orderStatus|state|orderState createTime|orderTime|purchaseTime|addTime refundStatus|refund_status
      orderInfoList productName|goodsName|name image|imgUrl|picUrl|cover payNum|count|num|quantity payPrice`,
  },
}
