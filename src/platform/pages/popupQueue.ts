/** Shows the app's own questions and messages one after another, each only on its page. */
import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { isDialogOpen, modal, shownLoading, closeModals } from '../dialogs'
import { setIdleCheck } from '../release'
import { openPages, topPage, type Page } from './openPages'

export interface QueuedPopup {
  /** The page on which it shows. Without this, it shows on any page. */
  page?: Page
  /** The user has just tapped something that leads to this question. So it shows even if a popup is open on the page. */
  isRequested?: boolean
}

const waiting = shallowReactive(new Set<QueuedPopup>())

/** Whether nothing is open on the page. The app must not cover, for example, a code that the user is showing to a merchant. */
const isScreenFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.popups ?? []].some(isOpen => isOpen())
/** Tabs have no forms, so a restart loses nothing there. */
setIdleCheck(() => isScreenFree() && openPages.every(page => page.route.tab))

/** The question or message that shows now. */
const open = shallowRef<QueuedPopup>()
watch(() => [...waiting].find(turn =>
  (!turn.page || turn.page === topPage()) && (turn === open.value || turn.isRequested || isScreenFree()),
), now => (open.value = now), { flush: 'sync' })
export const isPopupDue = (turn: QueuedPopup) => open.value === turn

/** Adds a question or message to the queue. Returns a function that removes it. */
export function queuePopup(turn: QueuedPopup) {
  waiting.add(turn)
  return () => void waiting.delete(turn)
}

/** Removes all questions and messages that haven't shown yet. */
export function clearPopupQueue() {
  for (const turn of waiting) if (!isPopupDue(turn)) waiting.delete(turn)
}

/**
 * Shows a question once the earlier ones are answered: `queueModal(modal => modal(…))`. If the app asks by itself, pass the path of a page
 * as `pagePath`: the question then waits until nothing is open on that page. Without `pagePath`, it shows on the present page, even over a
 * popup, since the user has just tapped something there. While another page covers its page, the question is hidden. Returns nothing if
 * the page closes or the session ends.
 */
export async function queueModal<Answer>(ask: (show: typeof modal) => Promise<Answer>, pagePath?: string) {
  const path = pagePath ?? topPage()?.path
  const page = openPages.findLast(open => open.path === path)
  const turn = { page, isRequested: !pagePath }
  const leave = queuePopup(turn)
  const isClosed = () => Boolean(path && openPages.length) && !openPages.some(open => open === page)
  const isOver = () => !waiting.has(turn) || isClosed()
  const scope = effectScope(true) // The component that asks may be removed before the question shows.
  const once = (holds: () => boolean) => new Promise<undefined>(resolve =>
    scope.run(() => watch(holds, isSo => isSo && resolve(undefined), { immediate: true })))
  try {
    await once(() => isOver() || isPopupDue(turn))
    if (isOver()) return
    const isDue = () => isPopupDue(turn)
    const answer = await Promise.race([ask(options => modal(options, isDue)), once(isOver)])
    closeModals(isDue)
    return answer
  } finally {
    scope.stop()
    leave()
  }
}
