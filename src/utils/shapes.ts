/** What comes from a server or from the phone's store isn't always what it should be; these make it so. */

/** A list, whatever stands for "none", without gaps. */
export const asList = <Item>(value: unknown): Item[] =>
  Array.isArray(value) ? value.filter(item => item !== null && item !== undefined) : []

/** The entries of a text that the service joins by commas: ids, addresses, tags. */
export const splitList = (text: unknown) => String(text ?? '').split(',').map(entry => entry.trim()).filter(Boolean)

/** Those texts that there are, as one: a house's community and door. */
export const joinTexts = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(' ')

/** A text around values, or none when one of them is missing: ifGiven`${age}岁`. */
export const ifGiven = (texts: TemplateStringsArray, ...values: unknown[]) =>
  values.some(value => firstGiven(value) === undefined) ? '' : texts.reduce((all, text, index) => all + String(values[index - 1]) + text)

/** A record, perhaps an empty one. */
export const asRecord = <Value extends object>(value: unknown): Partial<Value> =>
  value && typeof value === 'object' && !Array.isArray(value) ? value : {}

/** A record's value by a name from outside, which may be that of something every object has, such as "constructor". */
export function valueIn(record: unknown, name: string) {
  // Read in any case: so whoever watches it hears of a value that comes later.
  const value = asRecord<Record<string, unknown>>(record)[name]
  return Object.hasOwn(Object(record), name) ? value : undefined
}

/** What an answer says of its call, and not of what was asked for. */
const ofCall = ['code', 'msg', 'message', 'success']
/** What an answer is about: its `data`, or else what stands beside its code. A `status` alone is that of the call. */
export function recordIn<Row extends object>(answer: object): Row | undefined {
  if ('data' in answer) return Object(answer.data) === answer.data ? answer.data as Row : undefined
  if (!('code' in answer)) return answer as Row
  const fields = Object.entries(answer).filter(([name]) => !ofCall.includes(name))
  return fields.some(([name]) => name !== 'status') ? Object.fromEntries(fields) as Row : undefined
}

/** What was asked for by its id or number has it, also where the answer doesn't repeat it. */
export function addMissingFields<Row extends object | undefined>(asked: Partial<Row>, row: Row): Row {
  const missing = Object.entries(asked).filter(([name]) => !asRecord<Record<string, unknown>>(row)[name])
  return row && { ...row, ...Object.fromEntries(missing) }
}

/** The first value that says something: 0 does, an empty text doesn't. */
export const firstGiven = <Value>(...values: Value[]) =>
  values.find(value => value !== undefined && value !== null && value !== '')

/** A copy that shares nothing; what JSON can't hold is left out. */
export const deepClone = <Value>(value: Value): Value => value === undefined ? value : JSON.parse(JSON.stringify(value))
