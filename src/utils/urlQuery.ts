/*
 * Reads and rewrites the queries of addresses that may carry a route after "#". Changes go through
 * `changeQuery`, which parses the query into a map, lets its caller edit that, and builds the text
 * anew. Empty values get lost on the way, so both exported changers first return an address that
 * needs no rewriting.
 */
import { decodeText } from '@/platform/pages/address'

type Values = Record<string, unknown>

export { decodeText }

export function parseUrl(text = '') {
  try {
    return new URL(text)
  } catch {
    return undefined
  }
}

/**
 * Decodes only an address encoded as a whole, such as "https%3A%2F%2Fa.cn". A plain one keeps the
 * escapes in its own query.
 */
export const readWebAddress = (text = '') => /^https?%3a/i.test(text) ? decodeText(text) : text

/**
 * Takes the first match in the whole text, also before a "#", whereas `parseQueryString` keeps the
 * last value of a key.
 */
export function getQueryValue(text: string, key: string) {
  const [, value = ''] = new RegExp(`[?&]${key}=([^&#]*)`).exec(text) ?? []
  return decodeText(value)
}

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
    // One broken escape leaves both parts as they were: "%E4%" stays, and is written back as
    // "%25E4%25".
    return [key, value]
  }
}

/**
 * Zero and `false` count as given; null, undefined and an empty text don't.
 */
const isGiven = ([, value]: [string, unknown]) => String(value ?? '') !== ''

export const buildQueryString = (values: Iterable<[string, unknown]>) =>
  [...values].filter(isGiven).map(pair => pair.map(part => encodeURIComponent(String(part))).join('=')).join('&')

/** If the address contains a "#", only the query after the "#" changes. */
function changeQuery(address: string, change: (query: Map<string, string>) => void) {
  // Every part is optional, so this matches any text. In "a#/b?c=1#d" the route is "/b" and the
  // search "c=1#d".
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

/** WeChat's answer, such as the result of a payment, comes back in these values of a page's address. */
export const mpBridgeQueryKeys = {
  CODE: 'mp_code',
  REQUEST_ID: 'mp_request_id',
  PAY_STATUS: 'mp_pay_status',
  PAY_MSG: 'mp_pay_msg',
  OUT_TRADE_NO: 'outTradeNo',
} as const

export function stripMpBridgeQuery(address: string) {
  // Without a "#", `indexOf` gives -1 and the slice begins at 0, so the whole address is looked
  // at.
  const changedPart = address.slice(address.indexOf('#') + 1)
  if (!changedPart.includes('?')) return address
  return changeQuery(address, query => Object.values(mpBridgeQueryKeys).forEach(key => query.delete(key)))
}
