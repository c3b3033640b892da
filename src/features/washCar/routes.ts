import type { Pages } from '@/routes'

export const washCar = {
  'pagesSub/washCar/index': { screen: 'WashHome', title: '洗车服务', ownBar: true },
  'pagesSub/washCar/order': { screen: 'WashOrders', title: '洗车订单', ownBar: true },
  'pagesSub/washCar/orderDetail': { screen: 'WashOrder', title: '订单详情', ownBar: true },
  'pagesSub/washCar/starting': { screen: 'run/WashStarting', title: '洗车服务开始', ownBar: true, toldBy: 'app' },
  'pagesSub/washCar/detail': { screen: 'WashMachine', title: '洗车中', ownBar: true },
  'pagesSub/washCar/running': { screen: 'run/WashRunning', title: '洗车中', ownBar: true, toldBy: 'app' },
  'pagesSub/washCar/finished': { screen: 'run/WashFinished', title: '洗车完成', ownBar: true },
  'pagesSub/washCar/fault': { screen: 'run/WashFault', title: '洗车服务', ownBar: true, toldBy: 'app' },
  'pagesSub/washCar/packageOrderBuyDetail': { screen: 'packages/PackagePurchase', title: '套餐购买', ownBar: true },
  'pagesSub/washCar/packageOrder': { screen: 'packages/MyPackages', title: '套餐购买', ownBar: true },
  'pagesSub/washCar/packageStart': { screen: 'packages/PackageStart', title: '套餐购买', ownBar: true },
} satisfies Pages
