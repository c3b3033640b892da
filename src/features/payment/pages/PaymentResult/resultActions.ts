/*
 * Leads on from the result page without leaving payment pages behind it. An address that is
 * already open is returned to; otherwise the pages from the first payment entry upwards are closed
 * and the address is opened.
 */
import { back, pageStack, parseAddress, push, redirect, relaunch } from '@/platform/pages'
import { homeAddress } from '@/services/payment/results'
import { openInPlace } from '@/services/payment/announcePayment'

/** After the payment the user doesn't come back to these pages. */
const PAYMENT_ENTRY_ROUTES = [
  'card/purchaseCard',
  'pagesOrder/pay/index',
  'venueRent/activityVenue/activityVenueApply',
  'venueRent/cateringVenue/cateringVenueApply',
  'venueRent/fitnessVenue/fitnessVenueApply',
  'venueRent/venueRentApply',
]

function findOpenPage(address: string) {
  const { path, query } = parseAddress(address)
  // The topmost match wins. The page may have more query fields than the address asks for.
  return pageStack.findLastIndex(page =>
    page.path === path && Object.entries(query).every(([key, value]) => page.query[key] === value))
}

export function goToResultAction(address?: string) {
  if (!address) return relaunch(homeAddress)
  const openIndex = findOpenPage(address)
  if (openIndex >= 0) return back(pageStack.length - 1 - openIndex)
  const entryIndex = pageStack.findIndex(({ path }) => PAYMENT_ENTRY_ROUTES.some(route => path.includes(route)))
  // With five pages and the entry at index 2, three are closed. At index 0 nothing would remain
  // below, so the address replaces the current page instead, as it does without an entry.
  if (entryIndex > 0) void back(pageStack.length - entryIndex)
  return openInPlace(address, entryIndex > 0 ? push : redirect).catch(() => {})
}
