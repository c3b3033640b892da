/**
 * Removes all fields from an answer that the real servers don't promise. The sandbox knows more about its records than they do, and the
 * app must not rely on that. `answer` in `calls.ts` lists the promised fields.
 */
import { calls } from './calls.ts'
import type { Guarantee } from './guarantees.ts'
import { fixedFields } from './variedJson.ts'

/** The fields of an answer that contain the records. */
const frame = new Set(['code', 'msg', 'data', 'rows'])
const nothings: unknown[] = [null, '', undefined]
/** These fields hold the data for the payment app: an address, a record, or a record as JSON text. */
const toPay = new Set(['payUrl', 'payInfo'])

/**
 * Changes an answer so that it only keeps what `calls.ts` promises for this call. If an answer can have
 * several forms, `number` chooses one. `noteOmittedField` is called with the name of each removed field that had a value.
 */
export function toPromisedAnswer(
  call: string, body: object, missingGuarantees: Set<Guarantee>, number: number, noteOmittedField: (field: string) => void,
): object {
  const whole = JSON.parse(JSON.stringify(body))
  if (whole?.code !== 200) return whole
  const { answer = '', ordered, maybeFlat } = calls[call]
  const names = new Map(answer.trim().split(/\s+/).flatMap((group) => {
    const same = group.split('|')
    return same.map(name => [name, same[number % same.length]])
  }))

  const nameOf = (field: string) => frame.has(field) || !missingGuarantees.has('fields') ? field : names.get(field)

  function writePayment(value: unknown) {
    const text = typeof value === 'string' ? value : JSON.stringify(value)
    return number % 2 && text.startsWith('{') ? JSON.parse(text) : text
  }

  function write(value: unknown, name = ''): unknown {
    if (fixedFields.has(name)) return value
    if (Array.isArray(value)) {
      if (!value.length && missingGuarantees.has('wrapping')) return nothings[(number + name.length) % nothings.length]
      const rows = value.map(row => write(row))
      return frame.has(name) && !ordered && missingGuarantees.has('order') ? rows.reverse() : rows
    }
    if (Object(value) !== value) return value
    return Object.fromEntries(Object.entries(value as object).flatMap(([field, inner]) => {
      if (toPay.has(field) && inner && missingGuarantees.has('wrapping')) return [['payUrl', writePayment(inner)]]
      const written = nameOf(field)
      if (written) return [[written, write(inner, field)]]
      if (!nothings.includes(inner)) noteOmittedField(field)
      return []
    }))
  }

  const { data, ...around } = write(whole) as Record<string, unknown>
  const isRecord = Object(data) === data && !Array.isArray(data)
  return maybeFlat && isRecord && number % 2 && missingGuarantees.has('wrapping') ? { ...data as object, ...around } : { ...around, data }
}
