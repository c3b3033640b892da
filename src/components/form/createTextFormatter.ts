/**
 * Returns a formatter for a field. It cleans the typed or pasted text, and then cuts it to `length`. If the field was already full, the old
 * text stays. `readValue` returns the text that is in the field before the change.
 */
export const createTextFormatter = (clean: (text: string) => string, length: number, readValue: () => unknown) => (typed: string) => {
  const text = clean(typed)
  const before = String(readValue() ?? '')
  return text.length > length && before.length === length ? before : text.slice(0, length)
}
