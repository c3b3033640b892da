import type { Pages } from '@/platform/pages'

export const houseMarket = {
  'pagesneighborhood/propertyRent/list': { screen: 'rent/RentList', title: '出租/求租', ownBar: true },
  'pagesneighborhood/propertyRent/publish': { screen: 'rent/RentForm', title: '发布出租/求租', ownBar: true },
  'pagesneighborhood/propertyRent/myList': { screen: 'rent/MyRents', title: '我的' },
  'pagesneighborhood/propertyRent/detail': { screen: 'rent/RentDetail', title: '详情' },
  'pagesneighborhood/propertyRent/manageList': { screen: 'rent/ManagedRents', title: '出租/求租' },
  'pagesneighborhood/propertyBuySell/list': { screen: 'sale/SaleList', title: '卖房/买房', ownBar: true },
  'pagesneighborhood/propertyBuySell/publish': { screen: 'sale/SaleForm', title: '发布卖房/买房', ownBar: true },
  'pagesneighborhood/propertyBuySell/myList': { screen: 'sale/MySales', title: '我的' },
  'pagesneighborhood/propertyBuySell/detail': { screen: 'sale/SaleDetail', title: '详情' },
  'pagesneighborhood/propertyBuySell/manageList': { screen: 'sale/ManagedSales', title: '管理卖房/买房' },
} satisfies Pages
