import { getCurrentScope } from 'vue'
import type { Position } from '@/platform/position'
import { waitBriefly } from '@/platform/timers'
import { findUserPosition } from '@/utils/permissionUtil'

/**
 * Looks for the user's position when a page opens. The returned function waits for it only briefly, because the phone may ask the user
 * first. If the position comes later, `onLate` runs.
 */
export function useUserPosition(onLate: () => unknown) {
  const scope = getCurrentScope()!
  let position: Position | undefined
  let isLate = false
  const locating = findUserPosition({ withoutTap: true }).then((found) => {
    position = found || undefined
    if (found && isLate && scope.active) onLate()
  })
  const waiting = waitBriefly(locating).then(() => (isLate = true))

  return async () => {
    await waiting
    return position
  }
}
