/** Amounts in yuan. They are counted in cents: decimals don't add up. */

export const toCents = (amount: unknown) => Math.round((Number(amount) || 0) * 100)

/** To the cent: "12.50". */
export const toMoney = (amount: unknown) => (toCents(amount) / 100).toFixed(2)

/** For texts: "¥12.50"; a template uses `money-text`. */
export const toYuan = (amount: unknown) => `¥${toMoney(amount)}`

export const sumMoney = (amounts: unknown[]) => amounts.reduce((sum: number, amount) => sum + toCents(amount), 0) / 100

/** What a service asks for something, in yuan. No answer is no price: only a number is one, and only a 0 is free. */
export function readPrice(answer: unknown) {
  if (String(answer ?? '').trim() === '' || !(Number(answer) >= 0)) throw new Error('no price')
  return Number(answer)
}

/** What was typed, as far as it is an amount: "1.2.3" is "1.23", ".5" is "0.5". */
export function typedMoney(text: string) {
  const [whole, ...cents] = text.replace(/[^\d.]/g, '').split('.')
  return cents.length ? `${whole || 0}.${cents.join('').slice(0, 2)}` : whole
}
