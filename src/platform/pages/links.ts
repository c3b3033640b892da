/** Reads addresses that come from outside: from links, menus, messages, codes or other apps. */
import { formatAddress, parseAddress, type Query } from './address'
import { findRoute, type Route } from './routes'

/** The senders that may pass more than ids and the like to a page. */
export type LinkSender = Exclude<Route['onlyFrom'], 'app' | undefined>

/** The fields that any link may set: ids, types, tabs, days, codes, the address of a page to show, and titles from menus. */
const allowedParams =
  /^(id|code|types?|tab|appointmentStatus|date|url|title|name|menuName|machineno|params|scene|q)$|(Ids?|No|Code|Type|Scope)$/

/** Older stored links contain all data of an application for a house. Only its id is used. */
function readHouse(text: string) {
  try {
    return JSON.stringify({ id: String(JSON.parse(text).id ?? '') })
  } catch {
    return ''
  }
}

const pickAllowedParams = ({ addrssData, ...query }: Query): Query => ({
  ...Object.fromEntries(Object.entries(query).filter(([key]) => allowedParams.test(key))),
  ...(addrssData && { addrssData: readHouse(addrssData) }),
})

/** Returns whether this sender may open the page. Some pages trust the values in their address, so not everybody may open them. */
export function mayOpenPage(sender: LinkSender | undefined, address: string) {
  const allowedSender = findRoute(parseAddress(address).path)?.onlyFrom
  return !allowedSender || allowedSender === sender
}

/** If a link may not open its page, it gets this address, which belongs to no page. */
export const forbiddenPath = 'closed'

/**
 * Removes everything from an address that can't be trusted. Anybody can write a link, so it may only name a record. Prices, states
 * and contents are loaded from the server.
 */
export function sanitizeLink(address: string, sender?: LinkSender) {
  const { path, query } = parseAddress(address)
  if (!mayOpenPage(sender, address)) return `/${forbiddenPath}`
  if (sender === 'trustedSite' || findRoute(path)?.onlyFrom) return formatAddress({ path, query })
  const believed = pickAllowedParams(query)
  const dropped = Object.keys(query).filter(name => !(name in believed))
  if (import.meta.env.DEV && dropped.length) {
    console.warn(`A link to "${path}" can't say ${dropped.join(', ')}: name it like an id, a type or a code`)
  }
  return formatAddress({ path, query: believed })
}
