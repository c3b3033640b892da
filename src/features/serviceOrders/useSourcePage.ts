import { pageStack, usePage } from '@/platform/pages'

/** Returns a page. The app keeps the form's entries as long as that page is open. */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
