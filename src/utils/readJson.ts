import { parseJson } from './parseJson'
import { decodeText } from './urlQuery'

/** Reads a record from a text, such as one in a page's query, which may be encoded twice. Returns nothing if it can't be read. */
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
