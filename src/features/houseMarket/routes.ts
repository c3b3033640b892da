import type { Pages } from '@/routes'

export const houseMarket = {
  'pagesneighborhood/propertyRent/list': { screen: 'rent/RentList', title: '出租/求租', ownBar: true },
  'pagesneighborhood/propertyRent/publish': { screen: 'rent/RentForm', title: '发布出租/求租', ownBar: true },
  'pagesneighborhood/propertyRent/myList': { screen: 'rent/MyRents', title: '我的', ownBar: true },
  'pagesneighborhood/propertyRent/detail': { screen: 'rent/RentDetail', title: '详情', ownBar: true },
  'pagesneighborhood/propertyRent/manageList': { screen: 'rent/ManagedRents', title: '管理出租/求租', ownBar: true },
  'pagesneighborhood/propertyBuySell/list': { screen: 'sale/SaleList', title: '卖房/买房', ownBar: true },
  'pagesneighborhood/propertyBuySell/publish': { screen: 'sale/SaleForm', title: '发布卖房/买房', ownBar: true },
  'pagesneighborhood/propertyBuySell/myList': { screen: 'sale/MySales', title: '我的', ownBar: true },
  'pagesneighborhood/propertyBuySell/detail': { screen: 'sale/SaleDetail', title: '详情', ownBar: true },
  'pagesneighborhood/propertyBuySell/manageList': { screen: 'sale/ManagedSales', title: '管理卖房/买房', ownBar: true },
} satisfies Pages
