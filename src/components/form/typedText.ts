/**
 * What a field makes of what is typed and pasted: it is cleaned first, so that blanks and signs cost no digits, and cut then.
 * A full field takes nothing more.
 */
export const typedText = (clean: (text: string) => string, length: number, shown: () => unknown) => (typed: string) => {
  const text = clean(typed)
  const before = String(shown() ?? '')
  return text.length > length && before.length === length ? before : text.slice(0, length)
}
