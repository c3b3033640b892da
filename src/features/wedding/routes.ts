/*
 * Maps the paths of the wedding pages to their screens and titles. `satisfies` checks the entries
 * against `FeatureRoutes` but keeps the exact paths in the type of `wedding`.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const wedding = {
  'pagesConvenient/wedding/wedding': { screen: 'WeddingHome', title: '婚庆服务' },
  'pagesConvenient/wedding/workDetail': { screen: 'WorkDetail', title: '作品详情' },
  'pagesConvenient/wedding/myWedding': { screen: 'MyWedding', title: '我的婚庆' },
  'pagesConvenient/wedding/myFavorites': { screen: 'FavoriteWorks', title: '我的收藏' },
  'pagesConvenient/wedding/myAppointments': { screen: 'MyAppointments', title: '我的预约' },
  'pagesConvenient/wedding/appointment': { screen: 'WeddingForm', title: '婚庆预约' },
} satisfies FeatureRoutes
