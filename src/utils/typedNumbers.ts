/** Numbers as people type and paste them: with full-width digits, "。" or "，" for the point, and commas between thousands. */

const plain = (text: string) => text.normalize('NFKC')

/** Returns only the digits of a text: "１３８ 0000-0001" becomes "13800000001". */
export const digitsIn = (text: string) => plain(text).replace(/\D/g, '')

/** Brings a number into the usual form: "１２。5" and "12，5" become "12.5", and "1，200.00" becomes "1200.00". */
export const withPoint = (text: string) => plain(text)
  .replace(/(^|\D)([1-9]\d{0,2}(,\d{3})+)(?!\d)/g, thousands => thousands.replace(/,/g, ''))
  .replace(/[。,]/g, '.')

/** Returns the whole number without the decimals: "１２.5" becomes "12". */
export const wholeNumberIn = (text: string) => digitsIn(withPoint(text).split('.')[0])

/** Cleans a typed number: "1.2.3" becomes "1.23". */
export function typedNumber(text: string) {
  const [whole, ...decimals] = withPoint(text).replace(/[^\d.-]|(?!^)-/g, '').split('.')
  return decimals.length ? `${whole}.${decimals.join('')}` : whole
}
