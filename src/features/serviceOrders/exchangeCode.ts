/** Users can redeem a code for a prepaid card. A code has ten capital letters and digits, with at least one of each. */
import { getQueryValue } from '@/utils/urlQuery'

export const isExchangeCode = (text: string) => /^(?=.*[A-Z])(?=.*\d)[A-Z0-9]{10}$/.test(text)

/** Removes everything but letters and digits, and returns the first ten characters in capitals. */
export const toExchangeCode = (text: string) => text.replace(/[^a-z0-9]/gi, '').toUpperCase().slice(0, 10)

const keys = ['exchangeCode', 'code', 'redeemCode']

function readRecord(text: string) {
  try {
    const record = Object(JSON.parse(text))
    return keys.map(key => record[key]).find(Boolean)
  } catch {
    return undefined
  }
}

/** Finds a code in a scanned text. The text may be JSON, a link, or anything that contains the code. */
export function findExchangeCode(text: string) {
  const lower = text.toLowerCase()
  const found = readRecord(text)
    ?? keys.map(key => getQueryValue(lower, key.toLowerCase())).find(Boolean)
    ?? /[a-z0-9]{10}/.exec(lower)?.[0]
    ?? text
  return toExchangeCode(String(found))
}
