import { pageStack, usePage } from '@/platform/pages'

/**
 * Returns the page below the form. The user may go back there to choose another duration, so the app keeps the form's entries and its
 * unpaid order until that page closes. A tab never closes, so above a tab this returns the form's own page.
 */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
