/**
 * Removes all fields from an answer that the real services don't promise. The sandbox knows more about its records than they do, and the
 * app must not rely on that. `answer` in `calls.ts` lists the promised fields.
 */
import { calls } from './calls.ts'
import type { Habit } from './habits.ts'
import { fixed } from './voice.ts'

/** The fields of an answer that contain the records. */
const frame = new Set(['code', 'msg', 'data', 'rows'])
const nothings: unknown[] = [null, '', undefined]
/** These fields hold the data for the payment app: an address, a record, or a record as JSON text. */
const toPay = new Set(['payUrl', 'payInfo'])

/**
 * Changes an answer so that it only keeps what `calls.ts` promises for this call. `gone` has the habits that are switched off. If an answer
 * can have several forms, `number` chooses one. `noteLeftOut` is called with the name of each removed field that had a value.
 */
export function asPromised(call: string, body: object, gone: Set<Habit>, number: number, noteLeftOut: (field: string) => void): object {
  const whole = JSON.parse(JSON.stringify(body))
  if (whole?.code !== 200) return whole
  const { answer = '', ordered, bare } = calls[call]
  const names = new Map(answer.trim().split(/\s+/).flatMap((group) => {
    const same = group.split('|')
    return same.map(name => [name, same[number % same.length]])
  }))

  const nameOf = (field: string) => frame.has(field) || !gone.has('fields') ? field : names.get(field)

  function writePayment(value: unknown) {
    const text = typeof value === 'string' ? value : JSON.stringify(value)
    return number % 2 && text.startsWith('{') ? JSON.parse(text) : text
  }

  function write(value: unknown, name = ''): unknown {
    if (fixed.has(name)) return value
    if (Array.isArray(value)) {
      if (!value.length && gone.has('wrapping')) return nothings[(number + name.length) % nothings.length]
      const rows = value.map(row => write(row))
      return frame.has(name) && !ordered && gone.has('order') ? rows.reverse() : rows
    }
    if (Object(value) !== value) return value
    return Object.fromEntries(Object.entries(value as object).flatMap(([field, inner]) => {
      if (toPay.has(field) && inner && gone.has('wrapping')) return [['payUrl', writePayment(inner)]]
      const written = nameOf(field)
      if (written) return [[written, write(inner, field)]]
      if (!nothings.includes(inner)) noteLeftOut(field)
      return []
    }))
  }

  const { data, ...around } = write(whole) as Record<string, unknown>
  const isRecord = Object(data) === data && !Array.isArray(data)
  return bare && isRecord && number % 2 && gone.has('wrapping') ? { ...data as object, ...around } : { ...around, data }
}
