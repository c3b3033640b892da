import { back, pageStack, parseAddress, push, redirect, relaunch } from '@/platform/pages'
import { homeAddress } from '@/services/payment/results'
import { openInPlace } from '@/services/payment/announcePayment'

/** Pages on which a payment starts. After the payment the user doesn't come back to them. */
const PAYMENT_ENTRY_ROUTES = [
  'card/purchaseCard',
  'pagesOrder/pay/index',
  'venueRent/activityVenue/activityVenueApply',
  'venueRent/cateringVenue/cateringVenueApply',
  'venueRent/fitnessVenue/fitnessVenueApply',
  'venueRent/venueRentApply',
]

/** Finds an open page with this address, such as the wallet where a recharge began. */
function findOpenPage(address: string) {
  const { path, query } = parseAddress(address)
  return pageStack.findLastIndex(page =>
    page.path === path && Object.entries(query).every(([key, value]) => page.query[key] === value))
}

export function goToResultAction(address?: string) {
  if (!address) return relaunch(homeAddress)
  const open = findOpenPage(address)
  if (open >= 0) return back(pageStack.length - 1 - open)
  const entry = pageStack.findIndex(({ path }) => PAYMENT_ENTRY_ROUTES.some(route => path.includes(route)))
  if (entry > 0) void back(pageStack.length - entry)
  return openInPlace(address, entry > 0 ? push : redirect).catch(() => {})
}
