/** Whether two values mean the same: the service writes what it was sent, or has written before, in its own ways. */
import { toMinute } from './dateTime'

/** Nobody could read it, and it is another one each time. */
const isCiphertext = (text: string) => /^[0-9a-f]{96,}$/i.test(text)
const isNumber = (text: string) => /^-?(0|[1-9]\d{0,14})(\.\d+)?$/.test(text)

/** "09:00:00" is "09:00", and a day's midnight the day; "60.00" is 60; a signed address is the file that it leads to. */
function textOf(value: string) {
  const text = value.trim()
  if (isNumber(text)) return String(Number(text))
  if (isCiphertext(text)) return '…'
  return toMinute(text)
    .replace(/^(\d{4}-\d\d-\d\d) 00:00$/, '$1')
    .replace(/^(\d\d?:\d\d):\d\d$/, '$1').replace(/^\d:/, '0$&')
    .replace(/(^|,)(https?:\/\/[^\s,?]+)\?[^\s,]*/g, '$1$2')
}

/** What a value says, as a text. "None" is said by 0, false, null, an empty text, and by leaving it out. */
export function toMeaning(value: unknown): string {
  if (Array.isArray(value)) return value.length ? JSON.stringify(value.map(toMeaning)) : ''
  if (Object(value) === value) {
    const fields = Object.entries(value as object).map(([name, inner]) => [name, toMeaning(inner)]).filter(([, meaning]) => meaning)
    return fields.length ? JSON.stringify(fields.sort(([one], [other]) => one < other ? -1 : 1)) : ''
  }
  const text = textOf(String(typeof value === 'boolean' ? Number(value) : value ?? ''))
  return text === '0' ? '' : text
}

export const isSameValue = (one: unknown, other: unknown) => toMeaning(one) === toMeaning(other)
