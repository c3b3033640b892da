/** Puts the app's own questions and messages in a row. Each shows only on its page, one at a time. */
import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { isDialogOpen, modal, shownLoading, withdraw } from '../dialogs'
import { restartsWhen } from '../release'
import { openPages, topPage, type Page } from './openPages'

export interface Turn {
  /** Without a page it shows on any page. At the start no page is open yet. */
  page?: Page
  /** The user has asked for it, so it shows even if a popup is open on the page. */
  isWanted?: boolean
}

const waiting = shallowReactive(new Set<Turn>())

/** Nothing is asked while something is open on the page, such as a code that the user shows to a merchant. */
const isFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.covers ?? []].some(isOpen => isOpen())
/** Tabs have no forms, so a restart loses nothing there. */
restartsWhen(() => isFree() && openPages.every(page => page.route.tab))

/** The question or message that shows now. */
const open = shallowRef<Turn>()
watch(() => [...waiting].find(turn =>
  (!turn.page || turn.page === topPage()) && (turn === open.value || turn.isWanted || isFree()),
), now => (open.value = now), { flush: 'sync' })
export const isNext = (turn: Turn) => open.value === turn

/** Adds a turn to the row. The answer is a function that removes it. */
export function lineUp(turn: Turn) {
  waiting.add(turn)
  return () => void waiting.delete(turn)
}

/** Removes all turns that still wait. */
export function endTurns() {
  for (const turn of waiting) if (!isNext(turn)) waiting.delete(turn)
}

/**
 * Shows a question after those before it are answered: `askInTurn(modal => modal(…))`. Name a page if the app asks by itself: then it
 * waits until nothing is open there. Without a name it is for the present page, where the user has just tapped something. While
 * another page covers that page, the question is hidden. Returns nothing if the page is closed or the session ends.
 */
export async function askInTurn<Answer>(ask: (show: typeof modal) => Promise<Answer>, named?: string) {
  const path = named ?? topPage()?.path
  const page = openPages.findLast(open => open.path === path)
  const turn = { page, isWanted: !named }
  const leave = lineUp(turn)
  const isClosed = () => Boolean(path && openPages.length) && !openPages.some(open => open === page)
  const isOver = () => !waiting.has(turn) || isClosed()
  const scope = effectScope(true) // The component that asks may be gone before the turn comes.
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
