/**
 * Where back leads in a site: to what the user has left by a touch. What the site has added by itself is passed over, or it would
 * hold whoever wants to leave.
 */
export function createWayBack() {
  /** So many steps lie before the one that shows. */
  let here = 0
  /** The same of each that was left by a touch. */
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
