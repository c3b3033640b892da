import { usePage } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'

/**
 * Returns a function that says whether the page is on top and has no open sheet or dialog. A sheet that opens after loading must not cover
 * another one that the user has opened meanwhile.
 */
export function useIsUncovered() {
  const { popups } = usePage()
  const isOnTop = useIsOnTop()
  return () => isOnTop() && ![...popups].some(isOpen => isOpen())
}
