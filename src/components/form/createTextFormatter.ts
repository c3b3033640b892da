/** Returns a formatter that cleans a field's text and cuts it to `length`. If the field was already full, the old text stays. */
export const createTextFormatter = (clean: (text: string) => string, length: number, readValue: () => unknown) => (typed: string) => {
  const text = clean(typed)
  const before = String(readValue() ?? '')
  return text.length > length && before.length === length ? before : text.slice(0, length)
}
