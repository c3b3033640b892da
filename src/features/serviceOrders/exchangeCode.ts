/** A code has ten capital letters and digits, with at least one of each. */
import { getQueryValue } from '@/utils/urlQuery'

export const isExchangeCode = (text: string) => /^(?=.*[A-Z])(?=.*\d)[A-Z0-9]{10}$/.test(text)

export const codeLettersIn = (text: string) => text.replace(/[^a-z0-9]/gi, '').toUpperCase()

/** Finds the code in a message such as "恭喜获得1张卡，兑换码：COOL2026AC". */
export const findLoneCode = (text: string) => text.toUpperCase().split(/[^A-Z0-9]+/).find(isExchangeCode)

const keys = ['exchangeCode', 'code', 'redeemCode']

function readRecord(text: string) {
  try {
    const record = Object(JSON.parse(text))
    return keys.map(key => record[key]).find(Boolean)
  } catch {
    return undefined
  }
}

export function findExchangeCode(text: string) {
  const lower = text.toLowerCase()
  const found = readRecord(text)
    ?? keys.map(key => getQueryValue(lower, key.toLowerCase())).find(Boolean)
    ?? /[a-z0-9]{10}/.exec(lower)?.[0]
    ?? text
  return codeLettersIn(String(found)).slice(0, 10)
}
