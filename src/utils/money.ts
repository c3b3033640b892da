/** Amounts in yuan. They are counted in cents: decimals don't add up. */
import { typedNumber, withPoint } from './typedNumbers.ts'

const digitsOf = (price: unknown) => withPoint(String(price ?? '')).replace(/^\s*¥|元(\/次)?\s*$/g, '').trim()

/**
 * The number in a price as people write it: "¥1,280" and "128元" are one. A price that is none, such as "面议" or "80-120", and no
 * price at all have none: then there is nothing to be paid by.
 */
export function amountIn(price: unknown) {
  const digits = digitsOf(price)
  return digits && Number.isFinite(Number(digits)) ? Number(digits) : undefined
}

/** A price with as many digits as it was written with: "¥12.5", "面议". */
export const toPrice = (price: unknown) => amountIn(price) === undefined ? String(price ?? '') : `¥${digitsOf(price)}`

export const toCents = (amount: unknown) => Math.round((amountIn(amount) ?? 0) * 100)

/** To the cent: "12.50". */
export const toMoney = (amount: unknown) => (toCents(amount) / 100).toFixed(2)

/** For texts: "¥12.50"; a template uses `money-text`. A price that isn't a number stays as it was written. */
export const toYuan = (amount: unknown) =>
  typeof amount === 'string' && amount.trim() && amountIn(amount) === undefined ? amount.trim() : `¥${toMoney(amount)}`

export const sumMoney = (amounts: unknown[]) => amounts.reduce((sum: number, amount) => sum + toCents(amount), 0) / 100

/** What a service asks for something, in yuan. No answer is no price: only a number is one, and only a 0 is free. */
export function readPrice(answer: unknown) {
  const price = amountIn(answer)
  if (price === undefined || price < 0) throw new Error('no price')
  return price
}

/** What was typed, as far as it is an amount: ".5" is "0.5", and nothing is smaller than a cent. */
export function typedMoney(text: string) {
  const [whole, cents] = typedNumber(text).replace('-', '').split('.')
  return cents === undefined ? whole : `${whole || 0}.${cents.slice(0, 2)}`
}
