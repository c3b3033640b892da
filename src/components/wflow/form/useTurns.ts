import { nextTick } from 'vue'

/** More than any form needs in which one field follows from another. */
const mostTurns = 20

/**
 * Fields and rules may follow from each other. Those that never agree would hold the app up: this says whether its caller may
 * write into the form once more after the same change of the user's.
 */
export function useTurns() {
  let turns = 0
  return () => {
    if (!turns++) void nextTick(() => (turns = 0))
    return turns <= mostTurns
  }
}
