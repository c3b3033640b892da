import { parseJson } from './parseJson'
import { decodeText } from './urlQuery'

/** Reads a record from JSON, which may be URL-encoded if it comes from a page's address. Returns nothing if the text is no record. */
export function readJson<Value>(text = ''): Value | undefined {
  for (const json of [text, decodeText(text)]) {
    try {
      return parseJson(json) ?? undefined
    } catch {
      // The text is still encoded, or it is no record.
    }
  }
  return undefined
}
