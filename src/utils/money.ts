/** Amounts are in yuan. The app adds them up in cents, since sums of decimal numbers aren't exact. */
import { typedNumber, withPoint } from './typedNumbers.ts'

const digitsOf = (price: unknown) => withPoint(String(price ?? '')).replace(/^\s*¥|元(\/次)?\s*$/g, '').trim()

/** Returns nothing for texts such as "面议" or "80-120". */
export function amountIn(price: unknown) {
  const digits = digitsOf(price)
  return digits && Number.isFinite(Number(digits)) ? Number(digits) : undefined
}

/** Gives "¥12.5", and leaves texts such as "面议" as they are. */
export const toPrice = (price: unknown) => amountIn(price) === undefined ? String(price ?? '') : `¥${digitsOf(price)}`

export const toCents = (amount: unknown) => Math.round((amountIn(amount) ?? 0) * 100)

export const toMoney = (amount: unknown) => (toCents(amount) / 100).toFixed(2)

/** Gives "¥12.50". In templates, use `money-text` instead. */
export const toYuan = (amount: unknown) =>
  typeof amount === 'string' && amount.trim() && amountIn(amount) === undefined ? amount.trim() : `¥${toMoney(amount)}`

export const sumMoney = (amounts: unknown[]) => amounts.reduce((sum: number, amount) => sum + toCents(amount), 0) / 100

/** Throws if there is no number, because a missing price doesn't mean that the price is 0. */
export function readPrice(answer: unknown) {
  const price = amountIn(answer)
  if (price === undefined || price < 0) throw new Error('no price')
  return price
}

export function typedMoney(text: string) {
  const [whole, cents] = typedNumber(text).replace('-', '').split('.')
  return cents === undefined ? whole : `${whole || 0}.${cents.slice(0, 2)}`
}
