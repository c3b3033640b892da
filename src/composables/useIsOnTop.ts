import { topPage, usePage } from '@/platform/pages'

/** Returns a function that says whether this page is still on top. If the user has left it, it must not open another page. */
export function useIsOnTop() {
  const { id } = usePage()
  return () => topPage()?.id === id
}
