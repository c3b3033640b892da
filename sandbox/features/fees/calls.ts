/*
 * Describes the property fee calls as data, without any logic of its own. Each key joins an HTTP
 * method and a path, and its value gives the kinds of the query and body fields and the names in
 * the answer. The pfp paths are served by propertyFees.ts and the propertyPay paths by
 * propertyPay.ts, so a path or field changed there has to change here too.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * The three order calls pick bills in the same way and share this object. With "as const" the
 * values keep the literal types 'text' and 'list' instead of widening to string.
 */
const selection = { houseId: 'text', billIds: 'list' } as const

/**
 * Answer names stand in one flat string, whatever their depth: amount in 'GET
 * /app/propertyPay/list' sits inside paymentRecords in the real result. A bar joins alternatives,
 * as in details|detailList|billDetails, of which the handler sends details. The spelling
 * cratePayRecord is also the handler's path, so both must change together.
 */
export const calls: Calls = {
  'GET /app/pfpHouseBill/summary': {
    query: { communityId: 'id' },
    answer: 'houseId communityName houseName totalUnpaidAmount rangeOnceDiscountAmount prepayDeductAmount minUnpaidMonth maxUnpaidMonth',
  },
  'GET /app/pfpHouseBill/list': {
    query: { houseId: 'id', payStatus: 'number', pageSize: 'number' },
    answer: 'id houseId billMonth payStatus payableAmount',
  },
  'GET /app/pfpHouseBill/paymentRecordList': {
    query: { ...pageFields, houseId: 'id' },
    answer: `id|billId|houseBillId|detailBillId billMonth paymentMethod payerName billingPeriod tradeNo paymentTime
      totalAmount|payableAmount`,
  },
  'GET /app/pfpHouseBill/:id': {
    answer: `id houseId communityName houseName payableAmount payStatus billPeriodStart billPeriodEnd details|detailList|billDetails
      categoryName|feeCategoryName|category sourceItemName|itemName|feeItemName|name amount|receivableAmount discountAmount|discount`,
  },
  'POST /app/pfpPaymentRecord/order/payInfo': {
    body: { ...selection, couponId: 'text' },
    answer: 'originalAmount monthDiscountAmount rangeOnceDiscountAmount couponDeductAmount prepayDeductAmount totalAmount',
  },
  'POST /app/pfpPaymentRecord/order/payInfo/coupon': {
    body: selection,
    answer: `coupons|list id|couponId couponName|name couponType|discountType couponStatus expireTime|validEndTime minAmount
      faceValue|discountAmount discountRate matched`,
  },
  'POST /app/pfpPaymentRecord/order': {
    query: { code: 'text' }, body: { ...selection, payMethod: 'text', useBalance: 'flag', userCouponId: 'text' },
    answer: 'outTradeNo|tradeNo paymentUrl',
  },
  'GET /app/pfpPaymentRecord/status': { query: { houseId: 'id', outTradeNo: 'text' }, answer: 'payStatus status', maybeFlat: true },

  'GET /app/propertyPay/myHouses': {
    answer: 'houseId houseName communityName totalUnpaidAmount latestUnpaidBill billingPeriodStart billingPeriodEnd totalAmount',
  },
  'GET /app/propertyPay/unpaidBills': { query: { houseId: 'id', year: 'number' }, answer: 'billId month unpaidAmount checked' },
  'GET /app/propertyPay/billDetail': {
    query: { billId: 'id' },
    answer: 'id houseName billingPeriodStart billingPeriodEnd totalAmount paidAmount propertyFee waterFee facilityFee',
  },
  'POST /app/propertyPay/cratePayRecord': { body: { billIds: 'list' } },
  'GET /app/propertyPay/pay': { query: { orderId: 'id', channelCode: 'text' } },
  'GET /app/propertyPay/list': { answer: 'month paymentRecords amount payerName transactionNo paymentTime' },
  'GET /app/propertyPay/:id': { answer: 'payStatus' },
}
