import { back, pageStack, relaunch } from '@/platform/pages'
import { homeAddress, openInstead } from '@/utils/paymentFlow/results'

/** Pages on which a payment starts: what is bought there is done, so the way on leads past them. */
export const PAYMENT_ENTRY_ROUTES = [
  'card/purchaseCard',
  'pagesOrder/pay/index',
  'venueRent/activityVenue/activityVenueApply',
  'venueRent/cateringVenue/cateringVenueApply',
  'venueRent/fitnessVenue/fitnessVenueApply',
  'venueRent/venueRentApply',
]

export function goToResultAction(address?: string) {
  if (!address) return relaunch(homeAddress)
  const entry = pageStack.findIndex(({ path }) => PAYMENT_ENTRY_ROUTES.some(route => path.includes(route)))
  if (entry > 0) void back(pageStack.length - entry)
  return openInstead(address, entry <= 0)
}
