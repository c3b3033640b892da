import { pageStack, usePage } from '@/platform/pages'

/**
 * The page below, on which the user has chosen the service. Their entries and their order belong to it: they may go back there and
 * choose another duration. A tab below is always open, so there they belong to this page.
 */
export function useSourcePage() {
  const page = usePage()
  const below = pageStack[pageStack.indexOf(page) - 1]
  return below && !below.route.tab ? below : page
}
