/**
 * Decides where the back button leads inside an outside site: to the last page that the user has left by a touch. It skips pages that the
 * site has opened by itself, since these could keep the user from leaving.
 */
export function createWayBack() {
  /** The place of the present page in the site's history. */
  let here = 0
  /** The places of the pages that the user has left by a touch. */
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
    /** Returns how many steps to go back, as a negative number. */
    take() {
      const from = here
      here = left.pop() ?? here
      isTouched = false
      return here - from
    },
  }
}
