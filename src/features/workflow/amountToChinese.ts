/**
 * Writes an amount in Chinese words. `amountToChinese` deals with the sign, the limits and up to
 * four decimals, and leaves the digits before the point to `wordsOfWhole`.
 */
const numerals = [...'零壹贰叁肆伍陆柒捌玖']
const places = ['', '拾', '佰', '仟']
const groups = ['', '万', '亿', '兆']
const fractions = ['角', '分', '厘', '毫']

function wordsOfWhole(digits: string) {
  let words = ''
  let zeros = 0
  for (const [index, digit] of [...digits].entries()) {
    const place = digits.length - 1 - index
    if (digit === '0') zeros++
    else {
      words += (zeros ? '零' : '') + numerals[Number(digit)] + places[place % 4]
      zeros = 0
    }
    // A group of four zeros gets no name. In 100000000 the 1 gives "壹亿", then four zeros have been
    // counted at place 4, so "万" is left out.
    if (place % 4 === 0 && zeros < 4) words += groups[place / 4]
  }
  return words
}

/** The result is empty if the amount is missing or too large. */
export function amountToChinese(amount: unknown): string {
  if (amount === '') return ''
  const number = Number.parseFloat(String(amount)) || 0
  const size = Math.abs(number)
  if (size >= 1e15) return ''
  if (size < 0.0001) return '零元整'
  const [whole, fraction = ''] = String(size).split('.')
  const words = (whole === '0' ? '' : `${wordsOfWhole(whole)}元`)
    + [...fraction.slice(0, 4)].map((digit, index) => digit === '0' ? '' : numerals[Number(digit)] + fractions[index]).join('')
  return (number < 0 ? '负' : '') + words + (fraction ? '' : '整')
}
