const plain = (text: string) => text.normalize('NFKC')

export const digitsIn = (text: string) => plain(text).replace(/\D/g, '')

/** "１２。5" and "12，5" become "12.5", and "1，200.00" becomes "1200.00". */
export const withPoint = (text: string) => plain(text)
  .replace(/(^|\D)([1-9]\d{0,2}(,\d{3})+)(?!\d)/g, thousands => thousands.replace(/,/g, ''))
  .replace(/[。,]/g, '.')

/** Gives nothing for a text such as "1e3", "12元5角" or "80-120", because its digits alone would be another number. */
const readNumber = (text: string) => /\d.*[^\d\s.,。].*\d/s.test(plain(text)) ? '' : withPoint(text)

export const wholeNumberIn = (text: string) => digitsIn(readNumber(text).split('.')[0])

export function typedNumber(text: string) {
  const [whole, ...decimals] = readNumber(text).replace(/[^\d.-]|(?!^)-/g, '').split('.')
  return decimals.length ? `${whole}.${decimals.join('')}` : whole
}
