/*
 * Maps the paths of the catalogue's pages to their screens and titles: services, household bills,
 * favourites, reviews and appointments. Some entries also set options, such as `customNavBar`. A
 * path here has to match the one that callers open, so changing a key breaks the links to that
 * page.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const catalogue = {
  'pagesSub/service/index/index': { screen: 'ServiceIndex', title: '服务', customNavBar: true },
  'pagesSub/service/service-list/service-list': { screen: 'ServiceList', title: '服务列表' },
  'pagesSub/service/service-list/detail': { screen: 'ServiceDetail', title: '详情' },
  'pagesSub/service/payHouseholdBills/payHouseholdBills': { screen: 'HouseholdBills', title: '生活缴费' },
  'pagesSub/favorite/favorite': { screen: 'FavoriteServices', title: '我的收藏' },
  'pagesOrder/evaluation/index': { screen: 'ReviewList', title: '评论', pullDown: true, bottomDistance: 100 },
  'pagesSub/order/serviceOrderList': { screen: 'appointments/Appointments', title: '全部订单', customNavBar: true },
  'pagesSub/order/status/status': { screen: 'appointments/Appointment', title: '订单状态', customNavBar: true },
} satisfies FeatureRoutes
