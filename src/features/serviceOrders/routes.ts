import type { Pages } from '@/routes'

export const serviceOrders = {
  'pagesOrder/pay/index': { screen: 'booking/ServiceBooking', title: '', ownBar: true, toldBy: 'app' },
  'pagesOrder/pay/pay': { screen: 'booking/OrderPayment', title: '', ownBar: true },
  'pagesOrder/pay/result': { screen: 'booking/BookingResult', title: '', ownBar: true },
  'pagesOrder/orderDetail': { screen: 'OrderDetail', title: '', ownBar: true },
  'pagesOrder/refundCom': { screen: 'OrderRefund', title: '', ownBar: true },
  'pagesOrder/makePricePay': { screen: 'PriceDifference', title: '', ownBar: true, toldBy: 'app' },
  'pagesOrder/pay/addAddress': { screen: 'booking/BookingAddress', title: '', ownBar: true },
  'pagesOrder/card/index': { screen: 'cards/CardShop', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
  'pagesOrder/card/pay': { screen: 'cards/CardPayment', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
  'pagesOrder/card/detail': { screen: 'cards/CardDetail', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
  'pagesOrder/myCard/detail': { screen: 'cards/MyCard', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
  'pagesOrder/cardOrder/refundCom': { screen: 'cards/CardRefund', title: '', ownBar: true },
  'pagesOrder/cardOrder/orderDetail': { screen: 'cards/CardOrder', title: '', ownBar: true },
  'pagesOrder/cardPay/index': { screen: 'cards/CardBooking', title: '', ownBar: true, toldBy: 'app' },
  'pagesOrder/card/purchaseCard': { screen: 'cards/CardPurchase', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
  'pagesOrder/myCard/index': { screen: 'cards/MyCards', title: '', ownBar: true, pullDown: true, reachBottom: 100 },
} satisfies Pages
