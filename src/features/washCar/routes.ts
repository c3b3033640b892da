/*
 * Maps the address of each car wash page to its screen and title, while `satisfies` checks the
 * entries and keeps the addresses as exact keys.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * The addresses are also written as strings in the wash and payment code, so a changed key must
 * change there too. Unlike the other pages of a run, the finished one has no `onlyFrom`.
 */
export const washCar = {
  'pagesSub/washCar/index': { screen: 'WashHome', title: '自助洗车' },
  'pagesSub/washCar/order': { screen: 'WashOrders', title: '洗车订单' },
  'pagesSub/washCar/orderDetail': { screen: 'WashOrder', title: '订单详情' },
  'pagesSub/washCar/starting': { screen: 'run/WashStarting', title: '洗车服务开始', customNavBar: true, onlyFrom: 'app' },
  'pagesSub/washCar/detail': { screen: 'WashMachine', title: '洗车服务' },
  'pagesSub/washCar/running': { screen: 'run/WashRunning', title: '洗车中', customNavBar: true, onlyFrom: 'app' },
  'pagesSub/washCar/finished': { screen: 'run/WashFinished', title: '洗车完成', customNavBar: true },
  'pagesSub/washCar/fault': { screen: 'run/WashFault', title: '洗车服务', onlyFrom: 'app' },
  'pagesSub/washCar/packageOrderBuyDetail': { screen: 'packages/PackagePurchase', title: '套餐购买' },
  'pagesSub/washCar/packageOrder': { screen: 'packages/MyPackages', title: '套餐购买' },
  'pagesSub/washCar/packageStart': { screen: 'packages/PackageStart', title: '套餐购买' },
} satisfies FeatureRoutes
