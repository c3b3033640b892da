/*
 * Maps the paths of the order pages to their screens and titles; `satisfies` checks the entries
 * but keeps the exact paths in the type.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const orders = {
  'pages/car/order': { screen: 'OrdersTab', title: '新订单页面', customNavBar: true },
  'pagesSub/car/all/all': { screen: 'samples/AllOrders', title: '全部' },
  'pagesSub/car/paymentDetails': { screen: 'samples/SamplePayment', title: '支付' },
  'pagesSub/car/refundProgress': { screen: 'samples/RefundProgress', title: '退款进度' },
  'pagesSub/car/orderDetail': { screen: 'samples/SampleOrder', title: '订单详情页' },
} satisfies FeatureRoutes
