import type { Pages } from '@/platform/pages'

export const borrowing = {
  'pagespropertyServices/RentalBorrow/RentalBorrow': { screen: 'BorrowItem', title: '物品借用', ownBar: true },
  'pagespropertyServices/RentalBorrow/rentalList': { screen: 'ItemList', title: '租借服务', ownBar: true },
  'pagespropertyServices/RentalBorrow/RentalBorrowRecord': { screen: 'MyBorrowings', title: '我的借用' },
  'pagespropertyServices/RentalBorrow/RentalBorrowDetail': { screen: 'MyBorrowing', title: '租借详情' },
  'pagespropertyServices/RentalBorrow/RentalOutbound': { screen: 'BorrowingsToHandle', title: '租借出入库' },
  'pagespropertyServices/RentalBorrow/RentalOutboundDetail': { screen: 'HandledBorrowing', title: '租借出入库' },
  'pagespropertyServices/RentalBorrow/detail/BorrowScanDetail': { screen: 'steps/BorrowScanDetail', title: '扫码借用详情' },
  'pagespropertyServices/RentalBorrow/detail/BorrowOutbound': { screen: 'steps/BorrowOutbound', title: '预约租借出库' },
  'pagespropertyServices/RentalBorrow/detail/BorrowInbound': { screen: 'steps/BorrowInbound', title: '预约租借进库' },
  'pagespropertyServices/RentalBorrow/detail/BorrowComplete': { screen: 'steps/BorrowComplete', title: '预约租借详情' },
  'pagespropertyServices/RentalBorrow/detail/ScanInbound': { screen: 'steps/ScanInbound', title: '扫码租借归还' },
  'pagespropertyServices/RentalBorrow/detail/ResidentCancelEdit': { screen: 'steps/ResidentCancelEdit', title: '租借详情' },
  'pagespropertyServices/RentalBorrow/detail/ResidentOutbound': { screen: 'steps/ResidentOutbound', title: '租借出库详情' },
} satisfies Pages
