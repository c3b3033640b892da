/**
 * What the services have promised of their answers, and nothing beside it. The sandbox knows all of its world, so it tells more than
 * they do: `answer` in `calls.ts` says what is sure, and here the rest is taken away.
 */
import { calls } from './calls.ts'
import type { Habit } from './habits.ts'
import { fixed } from './voice.ts'

/** What stands around the records. */
const frame = new Set(['code', 'msg', 'data', 'rows'])
const nothings = [null, '', undefined]
/** What a payment app is given: an address, a record, or the JSON text of one. */
const toPay = new Set(['payUrl', 'payInfo'])

/** The answer of a call, by its name in `calls.ts`, without the habits that are gone. Any number chooses among the ways that are left. */
export function asPromised(call: string, body: object, gone: Set<Habit>, number: number): object {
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
      return written ? [[written, write(inner, field)]] : []
    }))
  }

  const { data, ...around } = write(whole) as Record<string, unknown>
  const isRecord = Object(data) === data && !Array.isArray(data)
  return bare && isRecord && number % 2 && gone.has('wrapping') ? { ...data as object, ...around } : { ...around, data }
}
