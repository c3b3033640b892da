/** Cleans a typed or pasted text, and then cuts it to the allowed length. If the field is full already, more letters change nothing. */
export const createTextFormatter = (clean: (text: string) => string, length: number, shown: () => unknown) => (typed: string) => {
  const text = clean(typed)
  const before = String(shown() ?? '')
  return text.length > length && before.length === length ? before : text.slice(0, length)
}
