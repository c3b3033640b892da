/**
 * Takes out of an answer whatever the services don't promise. The sandbox knows its whole world, so it would tell more than they do.
 * `answer` in `calls.ts` names the promised fields.
 */
import { calls } from './calls.ts'
import type { Habit } from './habits.ts'
import { fixed } from './voice.ts'

/** The fields around the records. */
const frame = new Set(['code', 'msg', 'data', 'rows'])
const nothings: unknown[] = [null, '', undefined]
/** These fields are for a payment app. They hold an address, a record, or the JSON text of one. */
const toPay = new Set(['payUrl', 'payInfo'])

/**
 * Writes the answer of a call, by its name in `calls.ts`, without the habits that are gone. Where several ways are left, the number
 * chooses one. `noteLeftOut` hears the name of each field that had a value and isn't promised.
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
