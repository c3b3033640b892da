import { usePage } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'

/**
 * Returns a function that says whether the page is on top and has no open popup, such as a sheet. Call it after loading: a new sheet
 * mustn't cover a popup that the user has opened meanwhile.
 */
export function useIsUncovered() {
  const { popups } = usePage()
  const isOnTop = useIsOnTop()
  return () => isOnTop() && ![...popups].some(isOpen => isOpen())
}
