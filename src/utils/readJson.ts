import { parseJson } from './parseJson'
import { decodeText } from './urlQuery'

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
