import { pageStack, usePage } from '@/platform/pages'

/**
 * Returns the page with which the form and the unpaid order are stored. This is the page below, where the user has chosen the service: if
 * they go back there and choose another duration, their entries aren't lost. If a tab is below, it is the present page, since tabs never
 * close.
 */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
