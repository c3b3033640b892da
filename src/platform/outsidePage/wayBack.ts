/**
 * Decides where back leads inside an outside site: to the last page that the user has left by a touch. Pages that the site has added
 * by itself are skipped, or the user couldn't leave.
 */
export function createWayBack() {
  /** The number of steps before the present one. */
  let here = 0
  /** The places of the steps that the user has left by a touch. */
  let left: number[] = []
  let isTouched = false

  return {
    touch: () => void (isTouched = true),
    arrive(next: number) {
      if (next === here) return
      left = left.filter(place => place < Math.min(here, next))
      if (next > here && isTouched) left.push(here)
      here = next
      isTouched = false
    },
    isOpen: () => left.length > 0,
    /** How far to step. */
    take() {
      const from = here
      here = left.pop() ?? here
      isTouched = false
      return here - from
    },
  }
}
