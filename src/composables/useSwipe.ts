/** A shorter movement, in px, isn't a swipe. */
const shortest = 50

/**
 * Touch listeners for something that is swiped to its sides. They call `released` with 1 for the next one, -1 for the one before, and
 * 0 for any other touch. A swipe from the screen's edge belongs to the phone.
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
