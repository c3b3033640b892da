import { usePage } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'

/** Returns a function that says whether a sheet can open by itself, because the page is on top and has no open popup. */
export function useIsUncovered() {
  const { popups } = usePage()
  const isOnTop = useIsOnTop()
  return () => isOnTop() && ![...popups].some(isOpen => isOpen())
}
