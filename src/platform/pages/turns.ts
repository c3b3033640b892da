/** What the app asks or says by itself: one thing at a time, and only on the page for which it does. */
import { effectScope, shallowReactive, watch } from 'vue'
import { modal, withdraw } from '../dialogs'
import { openPages, topPage, type Page } from './stack'

/** Without a page it is for whichever one shows: a start asks before there is any. */
export interface Turn { page?: Page }

const waiting = shallowReactive(new Set<Turn>())

const current = () => [...waiting].find(({ page }) => !page || page === topPage())
export const isNext = (turn: Turn) => current() === turn

/** Lines up; the answer gives the turn back. */
export function lineUp(turn: Turn) {
  waiting.add(turn)
  return () => void waiting.delete(turn)
}

/** Nobody needs to hear any more what waits behind the question that is open. */
export function endTurns() {
  const open = current()
  for (const turn of waiting) if (turn !== open) waiting.delete(turn)
}

/**
 * Asks once the questions before it are answered: `askInTurn(modal => modal(…))`. It is for the page shown now, or the one
 * named: it goes when another page covers that one, and comes back with it. Answers nothing when it wasn't answered: its page
 * has been closed, or the session has ended.
 */
export async function askInTurn<Answer>(ask: (show: typeof modal) => Promise<Answer>, path = topPage()?.path) {
  const page = openPages.findLast(open => open.path === path)
  const turn = { page }
  const leave = lineUp(turn)
  const isClosed = () => Boolean(path && openPages.length) && !openPages.some(open => open === page)
  const isOver = () => !waiting.has(turn) || isClosed()
  const scope = effectScope(true) // whoever asks may be gone before the turn comes
  const once = (holds: () => boolean) => new Promise<undefined>(resolve =>
    scope.run(() => watch(holds, isSo => isSo && resolve(undefined), { immediate: true })))
  try {
    await once(() => isOver() || isNext(turn))
    if (isOver()) return
    const isDue = () => isNext(turn)
    const answer = await Promise.race([ask(options => modal(options, isDue)), once(isOver)])
    withdraw(isDue)
    return answer
  } finally {
    scope.stop()
    leave()
  }
}
