import { effectScope, shallowReactive, shallowRef, watch } from 'vue'
import { closeModals, isDialogOpen, onAnyPage, shownLoading } from '../dialogs'
import { setIdleCheck } from '../release'
import { isBusy, leftPages, openPages, topPage, type Page } from './openPages'

export interface QueuedPopup {
  /** Missing if the popup may show on any page. */
  page?: Page
  /** The user's own tap leads to this popup, so the popup may cover another one. */
  isRequested?: boolean
}

const waiting = shallowReactive(new Set<QueuedPopup>())

export const isScreenFree = () => !shownLoading.value && !isDialogOpen() && ![...topPage()?.popups ?? []].some(isOpen => isOpen())
setIdleCheck(() => isScreenFree() && openPages.every(page => page.route.tab) && !leftPages.some(isBusy))

const shownPopup = shallowRef<QueuedPopup>()
watch(() => [...waiting].find(queued =>
  (!queued.page || queued.page === topPage()) && (queued === shownPopup.value || queued.isRequested || isScreenFree()),
), popup => (shownPopup.value = popup), { flush: 'sync' })
export const isPopupDue = (queued: QueuedPopup) => shownPopup.value === queued

export function queuePopup(queued: QueuedPopup) {
  waiting.add(queued)
  return () => void waiting.delete(queued)
}

export function clearPopupQueue() {
  for (const queued of waiting) if (!isPopupDue(queued)) waiting.delete(queued)
}

/**
 * Pass `place` if the app asks by itself, so that the question waits until nothing else is open on that page. A path means the latest page
 * with this path. If the page has closed, nobody is asked.
 */
export async function queueModal<Answer>(openModal: (show: typeof onAnyPage.modal) => Promise<Answer>, place?: Page | string) {
  const path = typeof place === 'object' ? place.path : place ?? topPage()?.path
  const page = typeof place === 'object' ? place : openPages.findLast(open => open.path === path)
  const queued = { page, isRequested: !place }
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
    const answer = await Promise.race([openModal(options => onAnyPage.modal(options, isDue)), waitUntil(isOver)])
    closeModals(isDue)
    return answer
  } finally {
    scope.stop()
    removeFromQueue()
  }
}
