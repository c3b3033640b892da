/*
 * Connects the paths of the fee pages with their screens and titles. The entries belong to three
 * groups of pages: samples, the pages under `pagesSub/pfp`, and the older ones under
 * `pagesOrder/ropertyPayment`.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * Other code opens pages by these exact paths, including the spelling `ropertyPayment`, so a path
 * can't be changed here alone. `satisfies` checks the entries against `FeatureRoutes` but keeps
 * the exact keys in the type.
 */
export const fees = {
  'pagesProperty/propertyBill/houses': { screen: 'samples/SampleHouses', title: '物业缴费' },
  'pagesProperty/propertyBill/bills': { screen: 'samples/SampleBills', title: '物业缴费', customNavBar: true },
  'pagesSub/pfp/index': { screen: 'FeeHouses', title: '物业缴费' },
  'pagesSub/pfp/bills': { screen: 'FeeBills', title: '物业缴费' },
  'pagesSub/pfp/detail': { screen: 'FeeBill', title: '账单详情' },
  'pagesSub/pfp/pay': { screen: 'FeePayment', title: '缴费' },
  'pagesSub/pfp/coupon': { screen: 'FeeCoupons', title: '选择优惠券' },
  'pagesSub/pfp/history': { screen: 'FeeHistory', title: '物业缴费' },
  'pagesOrder/ropertyPayment/detailPay': { screen: 'older/BillDetail', title: '缴费' },
  'pagesOrder/ropertyPayment/result': { screen: 'older/PaymentDone', title: '', customNavBar: true, onlyFrom: 'app' },
  'pagesOrder/ropertyPayment/makePricePay': { screen: 'older/BillCashier', title: '确认支付', onlyFrom: 'app' },
  'pagesOrder/ropertyPayment/prepaidrecharge': { screen: 'older/PrepaidRecharge', title: '预存充值' },
  'pagesOrder/ropertyPayment/index': { screen: 'older/PaymentHouses', title: '物业缴费' },
  'pagesOrder/ropertyPayment/pay': { screen: 'older/BillPayment', title: '缴费', onlyFrom: 'app' },
  'pagesOrder/ropertyPayment/detail': { screen: 'older/UnpaidBills', title: '', customNavBar: true },
  'pagesOrder/ropertyPayment/paymentrecord': { screen: 'older/PaidBills', title: '物业缴费' },
} satisfies FeatureRoutes
