/**
 * Finds the page to which the back button returns inside an outside site: the latest page that the user left by a touch. Pages that opened
 * the next page by themselves are skipped, because they would do so every time.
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
