import { pageStack, usePage } from '@/platform/pages'

/** Returns the page that keeps the form's entries. */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
