/*
 * Maps page paths to their screens and titles. `satisfies` checks the table but keeps its exact
 * keys for callers.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const housekeeping = {
  'pagesOrder/housekeeping-service/mine': { screen: 'WorkerHome', title: '个人中心', customNavBar: true },
  'pagesOrder/housekeeping-service/order': { screen: 'WorkOrders', title: '我的订单' },
  'pagesOrder/housekeeping-service/order-details': { screen: 'WorkOrder', title: '订单详情', customNavBar: true },
} satisfies FeatureRoutes
