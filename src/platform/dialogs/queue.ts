import { effectScope, shallowReactive, watch } from 'vue'

/** What the app asks or says by itself. Without `isHere` it lies over all pages; a page that is left loses its turn. */
export interface Turn { isHere?: () => boolean }

const waiting = shallowReactive(new Set<Turn>())

export const isNext = (turn: Turn) => [...waiting].find(({ isHere }) => !isHere || isHere()) === turn

/** Lines up; the answer gives the turn back. */
export function lineUp(turn: Turn) {
  waiting.add(turn)
  return () => void waiting.delete(turn)
}

/** Asks once the questions before it are answered: `askInTurn(() => modal(…))`. For those that nobody has tapped for. */
export async function askInTurn<Answer>(ask: () => Promise<Answer>) {
  const turn = {}
  const leave = lineUp(turn)
  const scope = effectScope(true) // whoever asks may be gone before the turn comes
  await new Promise<void>(resolve =>
    scope.run(() => watch(() => isNext(turn), next => next && resolve(), { immediate: true })))
  scope.stop()
  return ask().finally(leave)
}
