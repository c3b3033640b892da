import type { Pages } from '@/platform/pages'

export const serviceOrders = {
  'pagesOrder/pay/index': { screen: 'booking/ServiceBooking', title: '确认订单', toldBy: 'app' },
  'pagesOrder/pay/pay': { screen: 'booking/OrderPayment', title: '确认支付' },
  'pagesOrder/pay/result': { screen: 'booking/BookingResult', title: '', ownBar: true },
  'pagesOrder/orderDetail': { screen: 'OrderDetail', title: '', ownBar: true },
  'pagesOrder/refundCom': { screen: 'OrderRefund', title: '申请退款' },
  'pagesOrder/makePricePay': { screen: 'PriceDifference', title: '确认支付', toldBy: 'app' },
  'pagesOrder/pay/addAddress': { screen: 'booking/BookingAddress', title: '', ownBar: true },
  'pagesOrder/card/index': { screen: 'cards/CardShop', title: '卡券', pullDown: true, reachBottom: 100 },
  'pagesOrder/card/pay': { screen: 'cards/CardPayment', title: '确认支付', pullDown: true, reachBottom: 100 },
  'pagesOrder/card/detail': { screen: 'cards/CardDetail', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
  'pagesOrder/myCard/detail': { screen: 'cards/MyCard', title: '卡券详情', pullDown: true, reachBottom: 100 },
  'pagesOrder/cardOrder/refundCom': { screen: 'cards/CardRefund', title: '申请退款' },
  'pagesOrder/cardOrder/orderDetail': { screen: 'cards/CardOrder', title: '订单详情' },
  'pagesOrder/cardPay/index': { screen: 'cards/CardBooking', title: '确认预约', toldBy: 'app' },
  'pagesOrder/card/purchaseCard': { screen: 'cards/CardPurchase', title: '确认订单', pullDown: true, reachBottom: 100 },
  'pagesOrder/myCard/index': { screen: 'cards/MyCards', title: '我的卡券', pullDown: true, reachBottom: 100 },
} satisfies Pages
