const shortest = 50

/**
 * Returns touch listeners that call `released` with 1 for the next item, -1 for the previous item, or 0 without a swipe. A swipe from the
 * screen's edge gives 0, because the phone uses it for going back.
 */
export function useSwipe(released: (by: number) => void) {
  let start = { x: 0, y: 0 }
  return {
    touchstartPassive({ touches: [{ clientX: x, clientY: y }] }: TouchEvent) {
      start = { x, y }
    },
    touchendPassive({ changedTouches: [{ clientX, clientY }] }: TouchEvent) {
      const distance = clientX - start.x
      const isSwipe = Math.abs(distance) > Math.max(shortest, Math.abs(clientY - start.y) * 2)
      const isFromEdge = start.x < 24 || start.x > window.innerWidth - 24
      released(isSwipe && !isFromEdge ? -Math.sign(distance) : 0)
    },
  }
}
