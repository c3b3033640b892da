/**
 * Splits a page address into its path and decoded query, and joins them again with the query
 * encoded but the path as it stands.
 */
export type Query = Record<string, string>
export type QueryValues = Record<string, string | number | boolean | null | undefined>

export interface Address {
  /** Without a leading slash. */
  path: string
  query: Query
}

export const homePath = 'pages/home/home'

export function decodeText(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // a stray "%" in an address from outside
  }
}

export function parseAddress(text: string, values: QueryValues = {}): Address {
  const [, path, search] = /^#?\/*([^?]*)\??(.*)$/s.exec(text)!
  const written = search.split('&').filter(Boolean).map((pair) => {
    const [, key, value] = /^([^=]*)=?(.*)$/s.exec(pair)!
    return [decodeText(key), decodeText(value)]
  })
  const given = Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [key, String(value)])
  // Later pairs win: "#/a?x=1&y" with `{ x: 2 }` gives the path "a", `x` "2" and `y` "". A null
  // value was dropped above, so it leaves the written one.
  return { path, query: Object.fromEntries([...written, ...given]) }
}

export function formatAddress({ path, query }: Address) {
  const search = Object.entries(query).map(pair => pair.map(encodeURIComponent).join('=')).join('&')
  return `/${path}${search && '?'}${search}`
}
