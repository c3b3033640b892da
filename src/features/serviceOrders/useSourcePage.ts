import { pageStack, usePage } from '@/platform/pages'

/** The app keeps the form's entries until the returned page closes. */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
