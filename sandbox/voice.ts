/** How another service may write the sandbox's answers, and each time in another way. */

/** What has a language of its own, and the codes that end a call. */
export const fixed = new Set(['code', 'msg', 'formItems', 'formConfig', 'formData', 'process', 'params', 'fieldConfig', 'fieldOptions', 'payUrl'])

/** JavaScript has no such numbers; in JSON they can stand. */
const longNumber = /^[1-9]\d{15,18}$/
const mark = 'as a number: '
const marked = new RegExp(`"${mark}(\\d+)"`, 'g')

/** Numbers come as texts and the reverse, yes and no as one of them. */
function otherType(value: unknown) {
  if (typeof value === 'boolean') return Number(value)
  if (typeof value === 'number') return String(value)
  if (longNumber.test(String(value))) return mark + value
  return typeof value === 'string' && value.length < 16 && String(Number(value)) === value ? Number(value) : value
}

/** A time with its seconds or without, and a picture's address with a signature that holds for an hour. */
const otherText = (text: string, number: number) => text
  .replace(/^\d\d:\d\d$/, '$&:00')
  .replace(/^(\d{4}-\d\d-\d\d \d\d:\d\d):00$/, '$1')
  .replace(/(^|,)(sandbox:)?\/cdn\/[^,?]+/g, `$&?expires=3600&signature=${number}`)

const nothings = [null, '', undefined]

/** What an order is asked for by, where it is to be paid online. */
const numberNames = ['outTradeNo', 'tradeNo', 'orderNo', 'orderCode']
const isToBePaid = (record: object) => 'outTradeNo' in record && ('payUrl' in record || 'payInfo' in record)

/** Writes the answer with this number as JSON; none is one that got lost. */
export function writeOtherwise(body: object | null, number: number) {
  const isOther = number % 2 === 1
  function write(value: unknown, name = ''): unknown {
    if (fixed.has(name)) return value
    if (Array.isArray(value)) return value.map(entry => write(entry))
    if (Object(value) === value) {
      const nameOf = (field: string) => field === 'outTradeNo' && isToBePaid(value as object) ? numberNames[number % 4] : field
      return Object.fromEntries(Object.entries(value as object).map(([field, inner], place) =>
        [nameOf(field), nothings.includes(inner) ? nothings[(number + place) % nothings.length] : write(inner, field)]))
    }
    const text = typeof value === 'string' && isOther ? otherText(value, number) : value
    return isOther ? otherType(text) : text
  }
  const written = body && Object.fromEntries(Object.entries(body).map(([field, value]) => [field, write(value, field)]))
  return JSON.stringify(written).replace(marked, '$1')
}
