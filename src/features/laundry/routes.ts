/*
 * Connects the laundry paths with their screens. The tests open these paths, so both have to
 * change together.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const laundry = {
  'pagesConvenient/washClothes/detail': { screen: 'LaundryOrder', title: '订单详情' },
  'pagesConvenient/washClothes/washClothes': { screen: 'LaundryHome', title: '洗衣服务' },
  'pagesConvenient/washClothes/apply': { screen: 'LaundryForm', title: '预约洗衣' },
} satisfies FeatureRoutes
