import { parseJson } from './parseJson'
import { decodeText } from './urlQuery'

/**
 * A record that arrives as text, such as one in a page's query: a link may have encoded it once more than needed. What can't be
 * read gives nothing.
 */
export function readJson<Value>(text = ''): Value | undefined {
  for (const json of [text, decodeText(text)]) {
    try {
      return parseJson(json) ?? undefined
    } catch {
      // encoded, or no record
    }
  }
  return undefined
}
