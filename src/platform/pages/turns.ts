/** What the app asks or says by itself: one thing at a time, and only on the page for which it does. */
import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { isDialogOpen, modal, shownLoading, withdraw } from '../dialogs'
import { restartsWhen } from '../release'
import { openPages, topPage, type Page } from './openPages'

export interface Turn {
  /** Without one it is for whichever page shows: a start asks before there is any. */
  page?: Page
  /** The user has asked for it: it doesn't wait until they have closed what they opened there. */
  isWanted?: boolean
}

const waiting = shallowReactive(new Set<Turn>())

/** Who shows a merchant a code, or waits for one, isn't asked anything over it. */
const isFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.covers ?? []].some(isOpen => isOpen())
/** Tabs hold nothing that has to be sent. */
restartsWhen(() => isFree() && openPages.every(page => page.route.tab))

/** What is being asked or said now. */
const open = shallowRef<Turn>()
watch(() => [...waiting].find(turn =>
  (!turn.page || turn.page === topPage()) && (turn === open.value || turn.isWanted || isFree()),
), now => (open.value = now), { flush: 'sync' })
export const isNext = (turn: Turn) => open.value === turn

/** Lines up; the answer gives the turn back. */
export function lineUp(turn: Turn) {
  waiting.add(turn)
  return () => void waiting.delete(turn)
}

/** Nobody needs to hear any more what waits behind the question that is open. */
export function endTurns() {
  for (const turn of waiting) if (!isNext(turn)) waiting.delete(turn)
}

/**
 * Asks once the questions before it are answered: `askInTurn(modal => modal(…))`. It is for the page shown now, where the user
 * has just asked for something, or for the one named, where the app asks by itself, once nothing is open there. It goes when
 * another page covers that one, and comes back with it. Answers nothing when it wasn't answered: its page has been closed, or
 * the session has ended.
 */
export async function askInTurn<Answer>(ask: (show: typeof modal) => Promise<Answer>, named?: string) {
  const path = named ?? topPage()?.path
  const page = openPages.findLast(open => open.path === path)
  const turn = { page, isWanted: !named }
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
