/*
 * Links page addresses to the screens that show them, with a title for each. The detail addresses
 * share the screen `BorrowingPage`, which gets the part to show as the prop `view`. `satisfies`
 * checks the entries against `FeatureRoutes` but keeps the exact keys and values as the type of
 * the object.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * For `BorrowingPage`, `view` repeats the last part of the address: `detail/ScanInbound` passes
 * 'ScanInbound'. Whoever renames one must look at the other. Titles are not unique, because two
 * addresses each are called '租借详情' and '租借出入库', so a title can't identify a page.
 */
export const borrowing = {
  'pagespropertyServices/RentalBorrow/RentalBorrow': { screen: 'BorrowItem', title: '物品借用', customNavBar: true },
  'pagespropertyServices/RentalBorrow/rentalList': { screen: 'ItemList', title: '租借服务', customNavBar: true },
  'pagespropertyServices/RentalBorrow/RentalBorrowRecord': { screen: 'MyBorrowings', title: '我的借用' },
  'pagespropertyServices/RentalBorrow/RentalBorrowDetail': {
    screen: 'BorrowingPage', props: { view: 'RentalBorrowDetail' }, title: '租借详情',
  },
  'pagespropertyServices/RentalBorrow/RentalOutbound': { screen: 'BorrowingsToHandle', title: '租借出入库' },
  'pagespropertyServices/RentalBorrow/RentalOutboundDetail': {
    screen: 'BorrowingPage', props: { view: 'RentalOutboundDetail' }, title: '租借出入库',
  },
  'pagespropertyServices/RentalBorrow/detail/BorrowScanDetail': {
    screen: 'BorrowingPage', props: { view: 'BorrowScanDetail' }, title: '扫码借用详情',
  },
  'pagespropertyServices/RentalBorrow/detail/BorrowOutbound': {
    screen: 'BorrowingPage', props: { view: 'BorrowOutbound' }, title: '预约租借出库',
  },
  'pagespropertyServices/RentalBorrow/detail/BorrowInbound': { screen: 'BorrowingPage', props: { view: 'BorrowInbound' }, title: '预约租借进库' },
  'pagespropertyServices/RentalBorrow/detail/BorrowComplete': {
    screen: 'BorrowingPage', props: { view: 'BorrowComplete' }, title: '预约租借详情',
  },
  'pagespropertyServices/RentalBorrow/detail/ScanInbound': { screen: 'BorrowingPage', props: { view: 'ScanInbound' }, title: '扫码租借归还' },
  'pagespropertyServices/RentalBorrow/detail/ResidentCancelEdit': {
    screen: 'BorrowingPage', props: { view: 'ResidentCancelEdit' }, title: '租借详情',
  },
  'pagespropertyServices/RentalBorrow/detail/ResidentOutbound': {
    screen: 'BorrowingPage', props: { view: 'ResidentOutbound' }, title: '租借出库详情',
  },
} satisfies FeatureRoutes
