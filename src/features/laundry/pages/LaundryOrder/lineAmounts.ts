import type { LaundryLine } from '@/features/laundry/api/laundry'

const firstNumber = (values: unknown[]) => Number(values.find(value =>
  value !== undefined && value !== null && value !== '' && !Number.isNaN(Number(value))) ?? 0)

/** What one of a line costs and the whole line, whichever of the two the service has written. */
export function lineAmounts(line: LaundryLine) {
  const quantity = Number(line.quantity) || 1
  const price = firstNumber([line.price, line.unitPrice, line.itemPrice])
  const amount = firstNumber([line.subtotal, line.amount, line.itemAmount, line.lineAmount])
  const unitPrice = price > 0 ? price : Math.max(0, amount) / quantity
  return { unitPrice, amount: amount > 0 ? amount : unitPrice * quantity }
}
