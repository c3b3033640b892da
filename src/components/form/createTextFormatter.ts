export const createTextFormatter = (clean: (text: string) => string, length: number, readValue: () => unknown) => (typed: string) => {
  const text = clean(typed)
  const before = String(readValue() ?? '')
  return text.length > length && before.length === length ? before : text.slice(0, length)
}
