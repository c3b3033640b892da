import { push } from '@/platform/pages'
import { sumMoney } from '@/utils/money'
import type { PropertyPayBill } from './api/propertyPay'

/** What is still due of a bill that was paid in part. */
export const dueOf = ({ totalAmount, paidAmount }: PropertyPayBill) => sumMoney([totalAmount, -Number(paidAmount ?? 0)])

/** Its days, whether or not they come with a time. */
export const periodOf = ({ billingPeriodStart = '', billingPeriodEnd = '' }: PropertyPayBill) =>
  [billingPeriodStart, billingPeriodEnd].map(day => day.slice(0, 10)).join('一')

/** A whole bill as the pay page takes it. */
export const toPayable = (bill: PropertyPayBill): PropertyPayBill => ({
  billId: bill.billId || bill.id,
  month: (bill.billingPeriodStart ?? '').slice(0, 10),
  unpaidAmount: dueOf(bill),
})

/** Hands bills to the pay page; `sekect` is the name by which it knows them. */
export const openPay = (bills: PropertyPayBill[], name = '') => push('/pagesOrder/ropertyPayment/pay', {
  sekect: JSON.stringify(bills), price: sumMoney(bills.map(({ unpaidAmount }) => unpaidAmount)), name,
})
