/** Shows the app's own questions and messages one after another, each only on its page. */
import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { isDialogOpen, modal, shownLoading, closeModals } from '../dialogs'
import { setIdleCheck } from '../release'
import { openPages, topPage, type Page } from './openPages'

export interface QueuedPopup {
  /** The popup shows only on this page, or on any page if this field is missing. */
  page?: Page
  /** True if the user's own tap leads to this popup, so that it may cover another popup. */
  isRequested?: boolean
}

const waiting = shallowReactive(new Set<QueuedPopup>())

/** True if nothing is open on the page that the app must not cover, such as a code that the user shows to a merchant. */
const isScreenFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.popups ?? []].some(isOpen => isOpen())
// After an update, the app may restart without asking if only tabs are open, because tabs hold no input that could get lost.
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
 * Shows a question after the earlier questions are answered: `queueModal(modal => modal(…))`. Returns nothing if the question's page closes
 * or the session ends.
 * - If the app asks by itself, pass a page's path as `pagePath`, so that the question waits until nothing else is open on that page.
 * - If the user's own tap leads to the question, leave `pagePath` out, so that the question shows on the present page, even over a popup.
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
