/**
 * Cleans and cuts a text that was typed or pasted. Cleaning comes first, so that blanks don't count. If the field was full
 * already, nothing changes.
 */
export const typedText = (clean: (text: string) => string, length: number, shown: () => unknown) => (typed: string) => {
  const text = clean(typed)
  const before = String(shown() ?? '')
  return text.length > length && before.length === length ? before : text.slice(0, length)
}
