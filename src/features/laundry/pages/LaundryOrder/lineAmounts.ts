/*
 * Completes a laundry line whose price or amount is missing, using the other one and the quantity.
 */
import type { LaundryLine } from '@/features/laundry/api/laundry'

const firstNumber = (values: unknown[]) => Number(values.find(value =>
  value !== undefined && value !== null && value !== '' && !Number.isNaN(Number(value))) ?? 0)

export function lineAmounts(line: LaundryLine) {
  const quantity = Number(line.quantity) || 1
  const price = firstNumber([line.price, line.unitPrice, line.itemPrice])
  const amount = firstNumber([line.subtotal, line.amount, line.itemAmount, line.lineAmount])
  // An amount of 30 for 2 pieces gives 15. A negative amount counts as 0.
  const unitPrice = price > 0 ? price : Math.max(0, amount) / quantity
  return { unitPrice, amount: amount > 0 ? amount : unitPrice * quantity }
}
