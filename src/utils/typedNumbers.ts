/** Numbers as people type and paste them: with full-width digits, "。" or "，" for the point, and commas between thousands. */

const plain = (text: string) => text.normalize('NFKC')

/** "１３８ 0000-0001" holds "13800000001". */
export const digitsIn = (text: string) => plain(text).replace(/\D/g, '')

/** "１２。5" and "12，5" are "12.5", but "1，200.00" is "1200.00". */
export const withPoint = (text: string) => plain(text)
  .replace(/(^|\D)([1-9]\d{0,2}(,\d{3})+)(?!\d)/g, thousands => thousands.replace(/,/g, ''))
  .replace(/[。,]/g, '.')

/** "１２.5" holds the whole number "12". */
export const wholeNumberIn = (text: string) => digitsIn(withPoint(text).split('.')[0])

/** Cleans a typed number: "1.2.3" becomes "1.23". */
export function typedNumber(text: string) {
  const [whole, ...decimals] = withPoint(text).replace(/[^\d.-]|(?!^)-/g, '').split('.')
  return decimals.length ? `${whole}.${decimals.join('')}` : whole
}
