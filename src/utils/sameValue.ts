/**
 * Whether two answers of the service say the same to a person: it may write the same in other ways each time. What the app has
 * made itself is compared exactly, and what was sent with what a list shows by `compareMeanings`.
 */

/** Nobody could read it, and it is another one each time. */
const isCiphertext = (text: string) => /^[0-9a-f]{96,}$/i.test(text)
const isNumber = (text: string) => /^-?(0|[1-9]\d{0,14})(\.\d+)?$/.test(text)

/** A signed address is the file that it leads to, "60.00" is 60, and a text that is only a time says no seconds, and no midnight. */
function textOf(value: string) {
  const text = value.trim()
  if (isNumber(text)) return String(Number(text))
  if (isCiphertext(text)) return '…'
  const plain = text.replace(/(\dT\d.*?)(Z|[+-]\d\d:?\d\d)$/, '$1')
  const [, day, hours, minutes] = /^(\d{4}-\d\d-\d\d)?(?:(?:^|[T ]+)(\d\d?):(\d\d)(?::\d\d(?:\.\d+)?)?)?$/.exec(plain) ?? []
  const time = hours && `${hours.padStart(2, '0')}:${minutes}`
  if (day || time) return [day, day && time === '00:00' ? '' : time].filter(Boolean).join(' ')
  // A comma in its query, as in "resize,w_200", is followed by a word; one that ends it by another file.
  return text.replace(/((?:https?:\/)?\/[^\s,?"'<>()]+)\?(?:[^\s,"'<>()]|,(?=\w+(?!\w|:|\.[a-z])))*/g, '$1')
}

/** What a value says, as a text. "None" is said by null, an empty text or list, and by leaving it out; 0 and "0" may be a code. */
export function toMeaning(value: unknown): string {
  if (Array.isArray(value)) return value.length ? JSON.stringify(value.map(toMeaning)) : ''
  if (Object(value) === value) {
    const fields = Object.entries(value as object).map(([name, inner]) => [name, toMeaning(inner)]).filter(([, meaning]) => meaning)
    return fields.length ? JSON.stringify(fields.sort(([one], [other]) => one < other ? -1 : 1)) : ''
  }
  return textOf(String(typeof value === 'boolean' ? Number(value) : value ?? ''))
}

export const isSameValue = (one: unknown, other: unknown) => toMeaning(one) === toMeaning(other)

/**
 * What a listed record says of one that was sent, both given by the meanings of the same fields: it is the same one, another one,
 * or leaves something open. A list needn't show all that was sent.
 */
export function compareMeanings<Meaning>(sent: Meaning[], listed: Meaning[]) {
  const differing = listed.filter((meaning, index) => meaning !== sent[index])
  if (!differing.length) return 'same'
  return listed.some((meaning, index) => meaning && sent[index] && meaning !== sent[index]) ? 'other' : 'open'
}
export const meaningsOf = (record: object, fields: readonly string[]) =>
  fields.map(field => toMeaning((record as Record<string, unknown>)[field]))
