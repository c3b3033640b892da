import { pageStack, usePage } from '@/platform/pages'

/**
 * Returns the page below the form, where the user has chosen the service. Until that page closes, the app keeps the form's entries and its
 * unpaid order, so the user can go back and choose another duration. Tabs never close: above a tab, this returns the form's own page.
 */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
