import { push } from '@/platform/pages'
import { sumMoney } from '@/utils/money'
import type { PropertyPayBill } from './api/propertyPay'

/** The rest that is due of a bill, which may have been paid in part. */
export const dueOf = ({ totalAmount, paidAmount }: PropertyPayBill) => sumMoney([totalAmount, -Number(paidAmount ?? 0)])

/** The first and the last day of a bill. The service may add a time to each. */
export const formatPeriod = ({ billingPeriodStart = '', billingPeriodEnd = '' }: PropertyPayBill) =>
  [billingPeriodStart, billingPeriodEnd].map(day => day.slice(0, 10)).join('一')

/** The fields of a bill that the pay page reads. */
export const toPayable = (bill: PropertyPayBill): PropertyPayBill => ({
  billId: bill.billId || bill.id,
  month: (bill.billingPeriodStart ?? '').slice(0, 10),
  unpaidAmount: dueOf(bill),
})

/** Opens the pay page with these bills. It reads them from the field `sekect`. */
export const openBillPayment = (bills: PropertyPayBill[], name = '') => push('/pagesOrder/ropertyPayment/pay', {
  sekect: JSON.stringify(bills), price: sumMoney(bills.map(({ unpaidAmount }) => unpaidAmount)), name,
})
