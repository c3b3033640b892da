/*
 * Maps the feature's page paths to screens and titles; `satisfies` checks the entries against
 * `FeatureRoutes` but keeps the exact paths in the type.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const servicePoint = {
  'pagesCharge/servicePoint/pay': { screen: 'PointPayment', title: '现场支付', customNavBar: true },
  'pagesCharge/servicePoint/collect': { screen: 'CateringTill', title: '餐饮收款', customNavBar: true, onlyFrom: 'app' },
  'pagesCharge/servicePoint/cateringScan': { screen: 'CateringScan', title: '餐饮扫一扫' },
  'pagesOrder/chargeOrder/orderManage': { screen: 'ChargeOrders', title: '订单管理', customNavBar: true },
} satisfies FeatureRoutes
