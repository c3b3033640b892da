import type { Pages } from '@/routes'

export const fees = {
  'pagesProperty/propertyBill/houses': { screen: 'samples/SampleHouses', title: '物业缴费', ownBar: true },
  'pagesProperty/propertyBill/bills': { screen: 'samples/SampleBills', title: '物业缴费', ownBar: true },
  'pagesSub/pfp/index': { screen: 'FeeHouses', title: '物业缴费', ownBar: true },
  'pagesSub/pfp/bills': { screen: 'FeeBills', title: '物业缴费', ownBar: true },
  'pagesSub/pfp/detail': { screen: 'FeeBill', title: '账单详情', ownBar: true },
  'pagesSub/pfp/pay': { screen: 'FeePayment', title: '缴费', ownBar: true },
  'pagesSub/pfp/coupon': { screen: 'FeeCoupons', title: '选择优惠券', ownBar: true },
  'pagesSub/pfp/history': { screen: 'FeeHistory', title: '物业缴费', ownBar: true },
  'pagesOrder/ropertyPayment/detailPay': { screen: 'older/BillDetail', title: '', ownBar: true },
  'pagesOrder/ropertyPayment/result': { screen: 'older/PaymentDone', title: '', ownBar: true, toldBy: 'app' },
  'pagesOrder/ropertyPayment/makePricePay': { screen: 'older/BillCashier', title: '', ownBar: true, toldBy: 'app' },
  'pagesOrder/ropertyPayment/prepaidrecharge': { screen: 'older/PrepaidRecharge', title: '', ownBar: true },
  'pagesOrder/ropertyPayment/index': { screen: 'older/PaymentHouses', title: '', ownBar: true },
  'pagesOrder/ropertyPayment/pay': { screen: 'older/BillPayment', title: '', ownBar: true, toldBy: 'app' },
  'pagesOrder/ropertyPayment/detail': { screen: 'older/UnpaidBills', title: '', ownBar: true },
  'pagesOrder/ropertyPayment/paymentrecord': { screen: 'older/PaidBills', title: '', ownBar: true },
} satisfies Pages
