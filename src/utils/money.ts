/** Amounts are in yuan. The app adds them up in cents, since sums of decimal numbers aren't exact. */
import { typedNumber, withPoint } from './typedNumbers.ts'

const digitsOf = (price: unknown) => withPoint(String(price ?? '')).replace(/^\s*¥|元(\/次)?\s*$/g, '').trim()

/** Reads the number in a price such as "¥1,280" or "128元". Returns nothing for texts such as "面议" or "80-120". */
export function amountIn(price: unknown) {
  const digits = digitsOf(price)
  return digits && Number.isFinite(Number(digits)) ? Number(digits) : undefined
}

/** Formats a price without adding decimals: "¥12.5". A text that isn't a number, such as "面议", doesn't change. */
export const toPrice = (price: unknown) => amountIn(price) === undefined ? String(price ?? '') : `¥${digitsOf(price)}`

export const toCents = (amount: unknown) => Math.round((amountIn(amount) ?? 0) * 100)

/** Formats an amount with its cents: "12.50". */
export const toMoney = (amount: unknown) => (toCents(amount) / 100).toFixed(2)

/** Formats an amount: "¥12.50". A text that isn't a number doesn't change. In templates, use `money-text` instead. */
export const toYuan = (amount: unknown) =>
  typeof amount === 'string' && amount.trim() && amountIn(amount) === undefined ? amount.trim() : `¥${toMoney(amount)}`

export const sumMoney = (amounts: unknown[]) => amounts.reduce((sum: number, amount) => sum + toCents(amount), 0) / 100

/** Reads a price from the server, in yuan. Throws if there is no number, because a missing price doesn't mean that the price is 0. */
export function readPrice(answer: unknown) {
  const price = amountIn(answer)
  if (price === undefined || price < 0) throw new Error('no price')
  return price
}

/** Cleans a typed amount: ".5" becomes "0.5", and digits after the cents are removed. */
export function typedMoney(text: string) {
  const [whole, cents] = typedNumber(text).replace('-', '').split('.')
  return cents === undefined ? whole : `${whole || 0}.${cents.slice(0, 2)}`
}
