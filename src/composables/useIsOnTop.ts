import { topPage, usePage } from '@/platform/pages'

/** Returns a function that says whether this page is still on top. A user who has left it must not be taken to another page. */
export function useIsOnTop() {
  const { id } = usePage()
  return () => topPage()?.id === id
}
