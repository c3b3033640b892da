import { usePage } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'

/**
 * Returns a function that says whether nothing lies over this page. A sheet that comes late must not cover another one that the user
 * has opened meanwhile.
 */
export function useIsFree() {
  const { covers } = usePage()
  const isOnTop = useIsOnTop()
  return () => isOnTop() && ![...covers].some(isOpen => isOpen())
}
