/** In px. */
const shortest = 50

/**
 * The listeners of what can be swiped to its sides: `released` hears 1 when the next one is wanted, -1 for the one before, and 0
 * for any other touch. From the edges of the screen the phone itself is swiped.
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
