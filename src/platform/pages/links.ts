import { formatAddress, parseAddress, type Query } from './address'
import { findRoute, type Route } from './routes'

export type LinkSender = Exclude<Route['onlyFrom'], 'app' | undefined>

/** The fields that any link may set, because they only choose what a page shows. */
const allowedParams =
  /^(id|code|types?|tab|appointmentStatus|date|url|title|name|menuName|machineno|params|scene|q)$|(Ids?|No|Code|Type|Scope)$/

/** These fields carry a whole record as JSON. The pages need only its id. */
const recordParams = ['addrssData', 'dataIfno']

function keepOnlyId(text: string) {
  try {
    return JSON.stringify({ id: String(JSON.parse(text).id ?? '') })
  } catch {
    return ''
  }
}

const pickAllowedParams = (query: Query, tabField?: string): Query => Object.fromEntries(Object.entries(query)
  .filter(([key]) => allowedParams.test(key) || recordParams.includes(key) || key === tabField)
  .map(([key, value]) => [key, recordParams.includes(key) ? keepOnlyId(value) : value]))

/** Some pages trust the values in their address, so only certain senders may open them. */
export function mayOpenPage(sender: LinkSender | undefined, address: string) {
  const allowedSender = findRoute(parseAddress(address).path)?.onlyFrom
  return !allowedSender || allowedSender === sender
}

export const forbiddenPath = 'closed'

/** Anybody can write a link, so only the values that say which record to show are kept. */
export function sanitizeLink(address: string, sender?: LinkSender) {
  const { path, query } = parseAddress(address)
  if (!mayOpenPage(sender, address)) return `/${forbiddenPath}`
  const { onlyFrom, tabField } = findRoute(path) ?? {}
  if (sender === 'trustedSite' || onlyFrom) return formatAddress({ path, query })
  const allowed = pickAllowedParams(query, tabField)
  const removed = Object.keys(query).filter(name => !(name in allowed))
  if (import.meta.env.DEV && removed.length) {
    console.warn(`A link to "${path}" can't set ${removed.join(', ')}. It can only set the fields in allowedParams.`)
  }
  return formatAddress({ path, query: allowed })
}
