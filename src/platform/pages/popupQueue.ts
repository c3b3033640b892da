/** Shows the app's own questions and messages one after another, each only on its page. */
import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { isDialogOpen, modal, shownLoading, closeModals } from '../dialogs'
import { setIdleCheck } from '../release'
import { openPages, topPage, type Page } from './openPages'

export interface QueuedPopup {
  /** The page on which it shows. While another page covers this one, it is hidden. Without this, it shows on any page. */
  page?: Page
  /** The user has just tapped something that leads to this question. So it shows even if a popup is open on the page. */
  isRequested?: boolean
}

const waiting = shallowReactive(new Set<QueuedPopup>())

/**
 * Whether the page has no open popup, dialog or loading indicator. The app must not cover these: the user may be showing a code to a
 * merchant.
 */
const isScreenFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.popups ?? []].some(isOpen => isOpen())
// After an update, the app may restart without asking if only tabs are open. They have no forms, so nothing gets lost.
setIdleCheck(() => isScreenFree() && openPages.every(page => page.route.tab))

/** The question or message that shows now. */
const shownPopup = shallowRef<QueuedPopup>()
watch(() => [...waiting].find(queued =>
  (!queued.page || queued.page === topPage()) && (queued === shownPopup.value || queued.isRequested || isScreenFree()),
), popup => (shownPopup.value = popup), { flush: 'sync' })
export const isPopupDue = (queued: QueuedPopup) => shownPopup.value === queued

/** Adds a question or message to the queue. Returns a function that removes it. */
export function queuePopup(queued: QueuedPopup) {
  waiting.add(queued)
  return () => void waiting.delete(queued)
}

/** Removes all questions and messages except the one that shows now. */
export function clearPopupQueue() {
  for (const queued of waiting) if (!isPopupDue(queued)) waiting.delete(queued)
}

/**
 * Shows a question once the earlier ones are answered: `queueModal(modal => modal(…))`. Returns nothing if the question's page closes, or
 * if the question is removed because the session has ended.
 * - If the app asks by itself, pass the path of a page as `pagePath`. The question then waits until nothing else is open on that page.
 * - If the user has just tapped something, leave `pagePath` out. The question then shows on the present page, even over a popup.
 */
export async function queueModal<Answer>(ask: (show: typeof modal) => Promise<Answer>, pagePath?: string) {
  const path = pagePath ?? topPage()?.path
  const page = openPages.findLast(open => open.path === path)
  const queued = { page, isRequested: !pagePath }
  const removeFromQueue = queuePopup(queued)
  const isClosed = () => Boolean(path && openPages.length) && !openPages.some(open => open === page)
  const isOver = () => !waiting.has(queued) || isClosed()
  const scope = effectScope(true) // The component that asks may be removed before the question shows.
  const waitUntil = (condition: () => boolean) => new Promise<undefined>(resolve =>
    scope.run(() => watch(condition, isTrue => isTrue && resolve(undefined), { immediate: true })))
  try {
    await waitUntil(() => isOver() || isPopupDue(queued))
    if (isOver()) return
    const isDue = () => isPopupDue(queued)
    const answer = await Promise.race([ask(options => modal(options, isDue)), waitUntil(isOver)])
    closeModals(isDue)
    return answer
  } finally {
    scope.stop()
    removeFromQueue()
  }
}
