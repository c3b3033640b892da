import { topPage, usePage } from '@/platform/pages'

/** A page that is covered by another page must not open anything, for example after waiting for the server. */
export function useIsOnTop() {
  const { id } = usePage()
  return () => topPage()?.id === id
}
