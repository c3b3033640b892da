/** The server may write the same value in several ways. */

/** All encrypted texts count as equal, because the same text looks different after each encryption. */
const isCiphertext = (text: string) => /^[0-9a-f]{96,}$/i.test(text)
const isNumber = (text: string) => /^-?(0|[1-9]\d{0,14})(\.\d+)?$/.test(text)

const fileAddress = /(?:https?:\/)?\/[^\s,?"'<>()]+/.source
const queryCharacter = /[^\s,"'<>()]/.source
/** A comma belongs to the query unless another file follows, such as "https://…" or "b.png". */
const commaInQuery = /,(?=\w+(?!\w|:|\.[a-z]))/.source
/** Of "/a.png?process=resize,w_200&signature=1,b.png", this matches everything before ",b.png". */
const addressWithQuery = new RegExp(`(${fileAddress})\\?(?:${queryCharacter}|${commaInQuery})*`, 'g')

/** Brings texts into one form: "60.00" becomes "60", file addresses lose their query, and times lose their seconds. */
function textOf(value: string) {
  const text = value.trim()
  if (isNumber(text)) return String(Number(text))
  if (isCiphertext(text)) return '…'
  const withoutZone = text.replace(/(\dT\d.*?)(Z|[+-]\d\d:?\d\d)$/, '$1')
  const [, day, hours, minutes] = /^(\d{4}-\d\d-\d\d)?(?:(?:^|[T ]+)(\d\d?):(\d\d)(?::\d\d(?:\.\d+)?)?)?$/.exec(withoutZone) ?? []
  const time = hours && `${hours.padStart(2, '0')}:${minutes}`
  if (day || time) return [day, day && time === '00:00' ? '' : time].filter(Boolean).join(' ')
  return text.replace(addressWithQuery, '$1')
}

/** 0 isn't an empty value, because 0 may be a code. */
export function toComparable(value: unknown): string {
  if (Array.isArray(value)) return value.length ? JSON.stringify(value.map(toComparable)) : ''
  if (Object(value) === value) {
    const fields = Object.entries(value as object).map(([name, inner]) => [name, toComparable(inner)]).filter(([, meaning]) => meaning)
    return fields.length ? JSON.stringify(fields.sort(([one], [other]) => one < other ? -1 : 1)) : ''
  }
  return textOf(String(typeof value === 'boolean' ? Number(value) : value ?? ''))
}

export const isSameValue = (one: unknown, other: unknown) => toComparable(one) === toComparable(other)

/** Returns "open" if all differences are fields that one of the records doesn't have. */
export function compareFields<Meaning>(sent: Meaning[], listed: Meaning[]) {
  const differing = listed.filter((meaning, index) => meaning !== sent[index])
  if (!differing.length) return 'same'
  return listed.some((meaning, index) => meaning && sent[index] && meaning !== sent[index]) ? 'other' : 'open'
}
export const fieldsToCompare = (record: object, fields: readonly string[]) =>
  fields.map(field => toComparable((record as Record<string, unknown>)[field]))

/** Returns whether the record has all these values. It may have other fields as well. */
export const hasValues = (record: object, values: object) => compareRecords(values, record, Object.keys(values)) === 'same'

export const compareRecords = (sent: object, listed: object, fields: readonly string[]) =>
  compareFields(fieldsToCompare(sent, fields), fieldsToCompare(listed, fields))
