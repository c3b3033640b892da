/** Shows the app's own questions and messages one after another, each only on its page. */
import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { isDialogOpen, modal, shownLoading, withdraw } from '../dialogs'
import { restartsWhen } from '../release'
import { openPages, topPage, type Page } from './openPages'

export interface Turn {
  /** The page on which it shows. Without this, it shows on any page. */
  page?: Page
  /** The user has just tapped something that leads to this question. So it shows even if a popup is open on the page. */
  isWanted?: boolean
}

const waiting = shallowReactive(new Set<Turn>())

/** Whether nothing is open on the page. The app must not cover, for example, a code that the user is showing to a merchant. */
const isFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.covers ?? []].some(isOpen => isOpen())
/** Tabs have no forms, so a restart loses nothing there. */
restartsWhen(() => isFree() && openPages.every(page => page.route.tab))

/** The question or message that shows now. */
const open = shallowRef<Turn>()
watch(() => [...waiting].find(turn =>
  (!turn.page || turn.page === topPage()) && (turn === open.value || turn.isWanted || isFree()),
), now => (open.value = now), { flush: 'sync' })
export const isNext = (turn: Turn) => open.value === turn

/** Adds a question or message to the queue. Returns a function that removes it. */
export function lineUp(turn: Turn) {
  waiting.add(turn)
  return () => void waiting.delete(turn)
}

/** Removes all questions and messages that haven't shown yet. */
export function endTurns() {
  for (const turn of waiting) if (!isNext(turn)) waiting.delete(turn)
}

/**
 * Shows a question once the earlier ones are answered: `askInTurn(modal => modal(…))`. If the app asks by itself, pass the path of a page
 * as `named`: the question then waits until nothing is open on that page. Without `named`, it shows on the present page, even over a
 * popup, since the user has just tapped something there. While another page covers its page, the question is hidden. Returns nothing if
 * the page closes or the session ends.
 */
export async function askInTurn<Answer>(ask: (show: typeof modal) => Promise<Answer>, named?: string) {
  const path = named ?? topPage()?.path
  const page = openPages.findLast(open => open.path === path)
  const turn = { page, isWanted: !named }
  const leave = lineUp(turn)
  const isClosed = () => Boolean(path && openPages.length) && !openPages.some(open => open === page)
  const isOver = () => !waiting.has(turn) || isClosed()
  const scope = effectScope(true) // The component that asks may be removed before the question shows.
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
