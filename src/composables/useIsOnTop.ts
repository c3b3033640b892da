import { topPage, usePage } from '@/platform/pages'

/**
 * Returns a function that says whether this page is still on top. Call it after waiting for the server: if the user has moved on to another
 * page meanwhile, this page mustn't open anything.
 */
export function useIsOnTop() {
  const { id } = usePage()
  return () => topPage()?.id === id
}
