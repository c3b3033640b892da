/*
 * Maps the paths of the pages for visits and prepaid cards to their screens and to the settings of
 * each page's frame. Callers pass the same paths to `push` with a leading slash, so renaming a key
 * breaks those calls. An empty title goes together with `customNavBar`.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * `satisfies` checks the entries against `FeatureRoutes` but keeps the literal paths in the type.
 * Pages with `onlyFrom: 'app'` include the one that `orderAgain` opens with its `info` parameter.
 */
export const serviceOrders = {
  'pagesOrder/pay/index': { screen: 'booking/ServiceBooking', title: '确认订单', onlyFrom: 'app' },
  'pagesOrder/pay/pay': { screen: 'booking/OrderPayment', title: '确认支付' },
  'pagesOrder/pay/result': { screen: 'booking/BookingResult', title: '', customNavBar: true },
  'pagesOrder/orderDetail': { screen: 'OrderDetail', title: '', customNavBar: true },
  'pagesOrder/refundCom': { screen: 'OrderRefund', title: '申请退款' },
  'pagesOrder/makePricePay': { screen: 'PriceDifference', title: '确认支付', onlyFrom: 'app' },
  'pagesOrder/pay/addAddress': { screen: 'booking/BookingAddress', title: '', customNavBar: true },
  'pagesOrder/card/index': { screen: 'cards/CardShop', title: '卡券', pullDown: true, bottomDistance: 100 },
  'pagesOrder/card/pay': { screen: 'cards/CardPayment', title: '确认支付', pullDown: true, bottomDistance: 100 },
  'pagesOrder/card/detail': { screen: 'cards/CardDetail', title: '', customNavBar: true, pullDown: true, bottomDistance: 100 },
  'pagesOrder/myCard/detail': { screen: 'cards/MyCard', title: '卡券详情', pullDown: true, bottomDistance: 100 },
  'pagesOrder/cardOrder/refundCom': { screen: 'cards/CardRefund', title: '申请退款' },
  'pagesOrder/cardOrder/orderDetail': { screen: 'cards/CardOrder', title: '订单详情' },
  'pagesOrder/cardPay/index': { screen: 'cards/CardBooking', title: '确认预约', onlyFrom: 'app' },
  'pagesOrder/card/purchaseCard': { screen: 'cards/CardPurchase', title: '确认订单', pullDown: true, bottomDistance: 100 },
  'pagesOrder/myCard/index': { screen: 'cards/MyCards', title: '我的卡券', pullDown: true, bottomDistance: 100 },
} satisfies FeatureRoutes
