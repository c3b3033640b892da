import { topPage, usePage } from '@/platform/pages'

/** Tells whether this page is still the one on top: who has left it isn't led on from it. */
export function useIsOnTop() {
  const { id } = usePage()
  return () => topPage()?.id === id
}
