import { topPage, usePage } from '@/platform/pages'

/** After waiting for the server, a covered page mustn't open anything. */
export function useIsOnTop() {
  const { id } = usePage()
  return () => topPage()?.id === id
}
