/** A record that arrives as text, such as one in a page's query; what can't be read gives nothing. */
export function readJson<Value>(text = ''): Value | undefined {
  try {
    return JSON.parse(text) ?? undefined
  } catch {
    return undefined
  }
}
