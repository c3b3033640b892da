/** Reads and changes the queries of addresses. The rest of the address stays the same. */
import { decodeText } from '@/platform/pages/address'

type Values = Record<string, unknown>

export { decodeText }

/** Returns the parts of an address, or nothing if the text isn't an address. */
export function parseUrl(text = '') {
  try {
    return new URL(text)
  } catch {
    return undefined
  }
}

/** Decodes a web address that is URL-encoded as a whole. Other addresses stay as they are. */
export const readWebAddress = (text = '') => /^https?%3a/i.test(text) ? decodeText(text) : text

/** Returns one value of the query in any text, or an empty text. */
export function getQueryValue(text: string, key: string) {
  const [, value = ''] = new RegExp(`[?&]${key}=([^&#]*)`).exec(text) ?? []
  return decodeText(value)
}

/** Reads a query. If it contains a key twice, the last value counts. */
export function parseQueryString(text: string) {
  const query = new Map<string, string>()
  for (const pair of text.replace(/^\?/, '').split('&')) {
    const [, key, value] = /^([^=]*)=?(.*)$/s.exec(pair)!
    if (key) query.set(...decodePair(key, value))
  }
  return query
}

function decodePair(key: string, value: string): [string, string] {
  try {
    return [decodeURIComponent(key), decodeURIComponent(value)]
  } catch {
    return [key, value]
  }
}

const isGiven = ([, value]: [string, unknown]) => String(value ?? '') !== ''

/** Writes values as a query. Missing and empty values are left out. */
export const buildQueryString = (values: Iterable<[string, unknown]>) =>
  [...values].filter(isGiven).map(pair => pair.map(part => encodeURIComponent(String(part))).join('=')).join('&')

/** Changes the query of an address. If the address contains a "#", this is the query after the "#". */
function changeQuery(address: string, change: (query: Map<string, string>) => void) {
  const [, before, route, , search] = /^([^#]*#)?([^?]*)(\?(.*))?$/s.exec(address)!
  const query = parseQueryString(search ?? '')
  change(query)
  const text = buildQueryString(query)
  return (before ?? '') + route + (text && '?') + text
}

export function appendUrlQuery(address: string, values: Values) {
  const given = Object.entries(values).filter(isGiven)
  if (!address || !given.length) return address || ''
  return changeQuery(address, query => given.forEach(([key, value]) => query.set(key, String(value))))
}

/** The names of the values with which WeChat's answer comes back in a page's address, such as the result of a payment. */
export const mpBridgeQueryKeys = {
  CODE: 'mp_code',
  REQUEST_ID: 'mp_request_id',
  PAY_STATUS: 'mp_pay_status',
  PAY_MSG: 'mp_pay_msg',
  OUT_TRADE_NO: 'outTradeNo',
} as const

/** Deletes the values that WeChat has added to an address. */
export function stripMpBridgeQuery(address: string) {
  const changedPart = address.slice(address.indexOf('#') + 1)
  if (!changedPart.includes('?')) return address
  return changeQuery(address, query => Object.values(mpBridgeQueryKeys).forEach(key => query.delete(key)))
}
