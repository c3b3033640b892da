import { pageStack, usePage } from '@/platform/pages'

/**
 * The page on which somebody chose what they order here, such as that of a service. What they enter and order belongs to it: they
 * may go back there for another duration. Over a tab, which is always open, it belongs to the page itself.
 */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
