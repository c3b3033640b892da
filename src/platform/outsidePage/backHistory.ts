/** The back button skips pages that opened the next page by themselves, because they would open it again. */
export function createBackHistory() {
  let here = 0
  /** The history positions of the pages that the user has left by a touch. */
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
    goBack() {
      const from = here
      here = left.pop() ?? here
      isTouched = false
      return here - from
    },
  }
}
