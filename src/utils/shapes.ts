/** These functions correct values from a server or the phone's storage that don't have the expected type. */

/** Returns a list without empty entries. Anything that isn't a list becomes an empty one. */
export const asList = <Item>(value: unknown): Item[] =>
  Array.isArray(value) ? value.filter(item => item !== null && item !== undefined) : []

/** Splits a text at its commas. The server sends some lists of ids, addresses and tags as such a text. */
export const splitList = (text: unknown) => String(text ?? '').split(',').map(entry => entry.trim()).filter(Boolean)

/** Joins texts with blanks, such as a house's community and door. Empty ones are left out. */
export const joinTexts = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(' ')

/** Fills values into a text, as in ifGiven`${age}岁`. Returns "" if one of the values is missing. */
export const ifGiven = (texts: TemplateStringsArray, ...values: unknown[]) =>
  values.some(value => firstGiven(value) === undefined) ? '' : texts.reduce((all, text, index) => all + String(values[index - 1]) + text)

/** Returns the value if it is a record, and otherwise an empty record. */
export const asRecord = <Value extends object>(value: unknown): Partial<Value> =>
  value && typeof value === 'object' && !Array.isArray(value) ? value : {}

/** Returns the record's own field with this name. Returns nothing for names that every JavaScript object has, such as "constructor". */
export function getOwnValue(record: unknown, name: string) {
  // The field is read in any case, so that Vue notices when it gets a value later.
  const value = asRecord<Record<string, unknown>>(record)[name]
  return Object.hasOwn(Object(record), name) ? value : undefined
}

/** Fields of an answer that are about the call, not about the record. */
const ofCall = ['code', 'msg', 'message', 'success']
/** Returns the record in an answer: `data`, or all fields that aren't about the call. An answer with only a `status` has no record. */
export function findRecord<Row extends object>(answer: object): Row | undefined {
  if ('data' in answer) return Object(answer.data) === answer.data ? answer.data as Row : undefined
  if (!('code' in answer)) return answer as Row
  const fields = Object.entries(answer).filter(([name]) => !ofCall.includes(name))
  return fields.some(([name]) => name !== 'status') ? Object.fromEntries(fields) as Row : undefined
}

/** Adds the id or number with which the app has asked for a record, if the answer doesn't contain it. */
export function addMissingFields<Row extends object | undefined>(asked: Partial<Row>, row: Row): Row {
  const missing = Object.entries(asked).filter(([name]) => !asRecord<Record<string, unknown>>(row)[name])
  return row && { ...row, ...Object.fromEntries(missing) }
}

/** Returns the first value that isn't missing or an empty text. 0 counts as a value. */
export const firstGiven = <Value>(...values: Value[]) =>
  values.find(value => value !== undefined && value !== null && value !== '')

/** Copies a value with everything inside it, except what JSON can't contain, such as functions. */
export const deepClone = <Value>(value: Value): Value => value === undefined ? value : JSON.parse(JSON.stringify(value))
