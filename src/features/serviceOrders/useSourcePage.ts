import { pageStack, usePage } from '@/platform/pages'

/**
 * Returns the page to which the form and its unpaid order belong: both are stored until that page closes. It is the page below, on which
 * the user has chosen the service. So if they go back there and choose another duration, their entries aren't lost. If the page below is a
 * tab, the present page is returned, since tabs never close.
 */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
