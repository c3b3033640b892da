import { usePage } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'

/**
 * Tells whether nothing lies over this page. On a slow evening a sheet may come when the user has gone on with another: it would
 * take that one's place.
 */
export function useIsFree() {
  const { covers } = usePage()
  const isOnTop = useIsOnTop()
  return () => isOnTop() && ![...covers].some(isOpen => isOpen())
}
