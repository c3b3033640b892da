export const asList = <Item>(value: unknown): Item[] =>
  Array.isArray(value) ? value.filter(item => item !== null && item !== undefined) : []

export const splitList = (text: unknown) => String(text ?? '').split(',').map(entry => entry.trim()).filter(Boolean)

export const joinTexts = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(' ')

/** Returns "" if one of the values is missing, as in ifGiven`${age}岁`. */
export const ifGiven = (texts: TemplateStringsArray, ...values: unknown[]) =>
  values.some(value => firstGiven(value) === undefined) ? '' : texts.reduce((all, text, index) => all + String(values[index - 1]) + text)

export const asRecord = <Value extends object>(value: unknown): Partial<Value> =>
  value && typeof value === 'object' && !Array.isArray(value) ? value : {}

/** Returns nothing for names that every JavaScript object has, such as "constructor". */
export function getOwnValue(record: unknown, name: string) {
  // The field is read in any case, so that Vue notices when it gets a value later.
  const value = asRecord<Record<string, unknown>>(record)[name]
  return Object.hasOwn(Object(record), name) ? value : undefined
}

const ofCall = ['code', 'msg', 'message', 'success']
/** The record is in `data`, or its fields stand beside `code` and `msg`. */
export function findRecord<Row extends object>(answer: object): Row | undefined {
  if ('data' in answer) return Object(answer.data) === answer.data ? answer.data as Row : undefined
  if (!('code' in answer)) return answer as Row
  const fields = Object.entries(answer).filter(([name]) => !ofCall.includes(name))
  return fields.some(([name]) => name !== 'status') ? Object.fromEntries(fields) as Row : undefined
}

export function addMissingFields<Row extends object | undefined>(asked: Partial<Row>, row: Row): Row {
  const missing = Object.entries(asked).filter(([name]) => !asRecord<Record<string, unknown>>(row)[name])
  return row && { ...row, ...Object.fromEntries(missing) }
}

export const firstGiven = <Value>(...values: Value[]) =>
  values.find(value => value !== undefined && value !== null && value !== '')

export const deepClone = <Value>(value: Value): Value => value === undefined ? value : JSON.parse(JSON.stringify(value))
