/** What an address says that the app hasn't written itself: a link's, a menu's, a message's, a code's or another app's. */
import { formatAddress, parseAddress, type Query } from './address'
import { findRoute, type Route } from './routes'

/** Who may tell a page more than names. */
export type Teller = Exclude<Route['toldBy'], 'app' | undefined>

/** Things and their kinds, tabs, days, codes, the address of a page to show, and the heading that a menu brings along. */
const names = /^(id|code|types?|tab|appointmentStatus|date|url|title|name|menuName|machineno|params|scene|q)$|(Ids?|No|Code|Type|Scope)$/

/** Stored links hold a whole application for a house, which is known by its id. */
function readHouse(text: string) {
  try {
    return JSON.stringify({ id: String(JSON.parse(text).id ?? '') })
  } catch {
    return ''
  }
}

const namesIn = ({ addrssData, ...query }: Query): Query => ({
  ...Object.fromEntries(Object.entries(query).filter(([key]) => names.test(key))),
  ...(addrssData && { addrssData: readHouse(addrssData) }),
})

/** Some pages believe what only the app itself, or a certain other one, can know. */
export function isOpenTo(teller: Teller | undefined, address: string) {
  const toldBy = findRoute(parseAddress(address).path)?.toldBy
  return !toldBy || toldBy === teller
}

/** No page has this address: what isn't open leads there. */
export const closedPath = 'closed'

/**
 * An address as far as it is believed. Anybody can write one: it says what to show, never what that is, what it costs or how it
 * has ended. Pages find that out by themselves.
 */
export function readLink(address: string, teller?: Teller) {
  const { path, query } = parseAddress(address)
  if (!isOpenTo(teller, address)) return `/${closedPath}`
  if (teller === 'trustedSite' || findRoute(path)?.toldBy) return formatAddress({ path, query })
  const believed = namesIn(query)
  const dropped = Object.keys(query).filter(name => !(name in believed))
  if (import.meta.env.DEV && dropped.length) {
    console.warn(`A link to "${path}" can't say ${dropped.join(', ')}: name it like an id, a type or a code (see "names" in links.ts)`)
  }
  return formatAddress({ path, query: believed })
}
