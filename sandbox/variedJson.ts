/** These fields always keep their usual form, because the app can't read them in another form. */
export const fixedFields = new Set([
  'code', 'msg', 'formItems', 'formConfig', 'formData', 'process', 'params', 'fieldConfig', 'fieldOptions', 'payUrl',
])

/** Numbers of this length are allowed in JSON, but JavaScript can't hold them exactly. */
const longNumber = /^[1-9]\d{15,18}$/
/** Marks a text that becomes a number in the finished JSON, because JavaScript would round the number. */
const numberMark = 'as a number: '
const markedNumber = new RegExp(`"${numberMark}(\\d+)"`, 'g')

function otherType(value: unknown) {
  if (typeof value === 'boolean') return Number(value)
  if (typeof value === 'number') return String(value)
  if (longNumber.test(String(value))) return numberMark + value
  return typeof value === 'string' && value.length < 16 && String(Number(value)) === value ? Number(value) : value
}

const otherText = (text: string, number: number) => text
  .replace(/^\d\d:\d\d$/, '$&:00')
  .replace(/^(\d{4}-\d\d-\d\d \d\d:\d\d):00$/, '$1')
  .replace(/(^|,)(sandbox:)?\/cdn\/[^,?]+/g, `$&?expires=3600&signature=${number}`)

const emptyValues = [null, '', undefined]

/** Servers use different names for the order's number. */
const numberNames = ['outTradeNo', 'tradeNo', 'orderNo', 'orderCode']
const isToBePaid = (record: object) => 'outTradeNo' in record && ('payUrl' in record || 'payInfo' in record)

export function toVariedJson(body: object | null, number: number) {
  const changesForm = number % 2 === 1
  function write(value: unknown, name = ''): unknown {
    if (fixedFields.has(name)) return value
    if (Array.isArray(value)) return value.map(entry => write(entry))
    if (Object(value) === value) {
      const nameOf = (field: string) => field === 'outTradeNo' && isToBePaid(value as object) ? numberNames[number % 4] : field
      return Object.fromEntries(Object.entries(value as object).map(([field, inner], place) =>
        [nameOf(field), emptyValues.includes(inner) ? emptyValues[(number + place) % emptyValues.length] : write(inner, field)]))
    }
    const text = typeof value === 'string' && changesForm ? otherText(value, number) : value
    return changesForm ? otherType(text) : text
  }
  const written = body && Object.fromEntries(Object.entries(body).map(([field, value]) => [field, write(value, field)]))
  return JSON.stringify(written).replace(markedNumber, '$1')
}
