import { push } from '@/platform/pages'
import { sumMoney } from '@/utils/money'
import type { PropertyPayBill } from './api/propertyPay'

/** The amount of a bill that is still unpaid. */
export const dueOf = ({ totalAmount, paidAmount }: PropertyPayBill) => sumMoney([totalAmount, -Number(paidAmount ?? 0)])

/** Returns the first and the last day of a bill's period as a text, without the time that the server may send. */
export const formatPeriod = ({ billingPeriodStart = '', billingPeriodEnd = '' }: PropertyPayBill) =>
  [billingPeriodStart, billingPeriodEnd].map(day => day.slice(0, 10)).join('一')

/** Returns the fields of a bill that the pay page needs. */
export const toPayable = (bill: PropertyPayBill): PropertyPayBill => ({
  billId: bill.billId || bill.id,
  month: (bill.billingPeriodStart ?? '').slice(0, 10),
  unpaidAmount: dueOf(bill),
})

/** Opens the pay page with these bills. The pay page expects the misspelled query field `sekect`. */
export const openBillPayment = (bills: PropertyPayBill[], name = '') => push('/pagesOrder/ropertyPayment/pay', {
  sekect: JSON.stringify(bills), price: sumMoney(bills.map(({ unpaidAmount }) => unpaidAmount)), name,
})
