/**
 * Finds the page that the back button opens inside an outside site: the last one that the user left by a touch. Pages that opened the next
 * one by themselves are skipped, since they would do so again, and the user could never go back.
 */
export function createBackHistory() {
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
    canGoBack: () => left.length > 0,
    /** Returns how many steps to go back, as a negative number. */
    goBack() {
      const from = here
      here = left.pop() ?? here
      isTouched = false
      return here - from
    },
  }
}
