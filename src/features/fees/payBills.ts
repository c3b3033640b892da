/*
 * Prepares bills for the older payment page and opens it. `toPayable` reduces a bill to its id, a
 * date and the amount due, and `openBillPayment` adds up these amounts.
 */
import { needsBrowserText } from '@/platform/appLinks'
import { toast } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { needsBrowserToPay } from '@/services/payment/paymentChannels'
import { sumMoney } from '@/utils/money'
import type { PropertyPayBill } from './api/propertyPay'

/**
 * The paid amount goes in as a negative number; null counts as 0.
 */
export const dueOf = ({ totalAmount, paidAmount }: PropertyPayBill) => sumMoney([totalAmount, -Number(paidAmount ?? 0)])

export const formatPeriod = ({ billingPeriodStart = '', billingPeriodEnd = '' }: PropertyPayBill) =>
  [billingPeriodStart, billingPeriodEnd].map(day => day.slice(0, 10)).join('一')

export const toPayable = (bill: PropertyPayBill): PropertyPayBill => ({
  billId: bill.billId || bill.id,
  month: (bill.billingPeriodStart ?? '').slice(0, 10),
  unpaidAmount: dueOf(bill),
})

/** The pay page expects the misspelled query field `sekect`. */
export function openBillPayment(bills: PropertyPayBill[], name = '') {
  if (needsBrowserToPay) return toast(needsBrowserText)
  // The sum uses `unpaidAmount`, so bills without it have to go through `toPayable` first.
  const price = sumMoney(bills.map(({ unpaidAmount }) => unpaidAmount))
  void push('/pagesOrder/ropertyPayment/pay', { sekect: JSON.stringify(bills), price, name })
}
