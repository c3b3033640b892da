import type { Pages } from '@/platform/pages'

export const servicePoint = {
  'pagesCharge/servicePoint/pay': { screen: 'PointPayment', title: '现场收款' },
  'pagesCharge/servicePoint/collect': { screen: 'CateringTill', title: '餐饮收款', toldBy: 'app' },
  'pagesCharge/servicePoint/cateringScan': { screen: 'CateringScan', title: '餐饮扫一扫' },
  'pagesOrder/chargeOrder/orderManage': { screen: 'ChargeOrders', title: '订单管理', ownBar: true },
} satisfies Pages
