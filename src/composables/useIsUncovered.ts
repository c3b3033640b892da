import { usePage } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'

/** A sheet may open by itself only if the page is on top and has no open popup. */
export function useIsUncovered() {
  const { popups } = usePage()
  const isOnTop = useIsOnTop()
  return () => isOnTop() && ![...popups].some(isOpen => isOpen())
}
