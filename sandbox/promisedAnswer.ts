/** The app must not rely on fields that `calls.ts` doesn't promise, so tests get answers without these fields. */
import { calls } from './calls.ts'
import type { Guarantee } from './guarantees.ts'
import { fixedFields } from './variedJson.ts'

const wrapperFields = new Set(['code', 'msg', 'data', 'rows'])
const emptyValues: unknown[] = [null, '', undefined]
/** These fields hold the data for the payment app: an address, a record, or a record as JSON text. */
const payloadFields = new Set(['payUrl', 'payInfo'])

export function toPromisedAnswer(
  call: string, body: object, missingGuarantees: Set<Guarantee>, number: number, noteOmittedField: (field: string) => void,
): object {
  // The round trip gives a plain copy, so nothing below touches the caller's records.
  const whole = JSON.parse(JSON.stringify(body))
  if (whole?.code !== 200) return whole
  const { answer = '', ordered, maybeFlat } = calls[call]
  // Each alternative leads to the one chosen name. For `one|other` and number 3, 3 % 2 is 1, so a
  // field with either name goes out as `other`.
  const names = new Map(answer.trim().split(/\s+/).flatMap((group) => {
    const alternatives = group.split('|')
    return alternatives.map(name => [name, alternatives[number % alternatives.length]])
  }))

  const nameOf = (field: string) => wrapperFields.has(field) || !missingGuarantees.has('fields') ? field : names.get(field)

  function writePayment(value: unknown) {
    const text = typeof value === 'string' ? value : JSON.stringify(value)
    // Odd numbers turn JSON text into a record; an address stays text.
    return number % 2 && text.startsWith('{') ? JSON.parse(text) : text
  }

  function write(value: unknown, name = ''): unknown {
    // The value passes whole, so names inside it aren't checked against the promise.
    if (fixedFields.has(name)) return value
    if (Array.isArray(value)) {
      // With number 1, an empty `rows` gives (1 + 4) % 3 = 2, so undefined.
      if (!value.length && missingGuarantees.has('wrapping')) return emptyValues[(number + name.length) % emptyValues.length]
      const rows = value.map(row => write(row))
      // Only lists directly under a wrapper field are reversed; lists inside records keep their
      // order.
      return wrapperFields.has(name) && !ordered && missingGuarantees.has('order') ? rows.reverse() : rows
    }
    if (Object(value) !== value) return value
    return Object.fromEntries(Object.entries(value as object).flatMap(([field, inner]) => {
      if (payloadFields.has(field) && inner && missingGuarantees.has('wrapping')) return [['payUrl', writePayment(inner)]]
      const written = nameOf(field)
      if (written) return [[written, write(inner, field)]]
      if (!emptyValues.includes(inner)) noteOmittedField(field)
      return []
    }))
  }

  const { data, ...otherFields } = write(whole) as Record<string, unknown>
  const isRecord = Object(data) === data && !Array.isArray(data)
  const isFlat = maybeFlat && isRecord && number % 2 && missingGuarantees.has('wrapping')
  // `otherFields` is spread last, so a record's own `code` or `msg` can't replace the wrapper's.
  return isFlat ? { ...data as object, ...otherFields } : { ...otherFields, data }
}
