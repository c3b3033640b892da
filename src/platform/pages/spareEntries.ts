/**
 * The back button should first close an open popup. But on the first page the browser would leave the app, and on a page with an outside
 * site it would go back inside that site. So the app adds a spare entry with the same pages to the history. The back button then only
 * leaves this entry. The app notices that and closes the popup.
 */
import { computed } from 'vue'
import { dismissTopDialog, isDialogOpen } from '../dialogs'
import { hasClosedByItself, notePress } from '../taps'
import { addEntry, historyDepth, replaceEntry, spareDepth, moveToEntry } from './history'
import { pageStack, topPage } from './openPages'

/** Returns whether a dialog or the page itself has handled the press of back. */
export function interceptBack() {
  const isLate = hasClosedByItself.value
  hasClosedByItself.value = false
  notePress()
  return isLate || dismissTopDialog() || Boolean(topPage()?.events.emitUntilHandled('backPress'))
}

/** Closes the popup or dialog on top, but never the page itself. Returns whether there was one. */
export const closeTopPopup = () => (isDialogOpen() || [...topPage()?.popups ?? []].some(isOpen => isOpen())) && interceptBack()

function expectsBack() {
  const { backHandlers = [], popups = [] } = topPage() ?? {}
  return hasClosedByItself.value || isDialogOpen() || [...backHandlers, ...popups].some(isAwaited => isAwaited())
}
/** Whether the first page has something open that back should close. */
export const needsSpareEntry = computed(() => pageStack.length === 1 && (pageStack[0].siteUsesHistory || expectsBack()))
/** Whether something covers an outside site. */
export const isSiteCovered = computed(() => Boolean(topPage()?.siteUsesHistory) && expectsBack())

/**
 * The number of spare entries. `spareDepth` is the one at which the browser is now. After a press of back it is smaller, until the app has
 * reacted.
 */
let spareCount = 0
/** True if a spare entry was added for a popup that covers an outside site. This entry comes after those of the site's own pages. */
let hasPopupEntry = false

export const hasSpareEntries = () => spareCount > 0
/** Resets the count when another page shows. */
export function resetSpareEntries() {
  spareCount = 0
  hasPopupEntry = false
}

/** Moves the browser back to the entry of the present page. */
export const moveToTopEntry = () => moveToEntry(pageStack.length + spareCount)
/** Writes the present pages into the browser's entry. */
export const rewriteEntry = () => replaceEntry(pageStack, spareCount)
/** Returns how to write a new page into the history. It replaces a spare entry, unless that belongs to an outside site. */
export const nextEntryWriter = () => spareCount && !topPage()?.siteUsesHistory ? replaceEntry : addEntry

/** Adds the spare entries that are needed now. One is also needed while a page opens, so that the back button can cancel that. */
export async function updateSpareEntries(isOpening = false) {
  if (historyDepth() !== pageStack.length) return // The user has moved on, which is handled next.
  if (topPage()?.siteUsesHistory) return updateSiteEntries()
  if (pageStack.length !== 1) return
  const awaited = isOpening || needsSpareEntry.value
  const isMissing = awaited && !spareCount && !spareDepth()
  await moveToEntry(awaited && !isMissing ? 2 : 1)
  if (isMissing) addEntry(pageStack, 1)
  spareCount = Number(awaited)
}

/**
 * Does the same on a page with an outside site. Here old spare entries aren't removed, since that could also take the site back to its
 * previous page.
 */
function updateSiteEntries() {
  const isMissing = isSiteCovered.value ? !hasPopupEntry : needsSpareEntry.value && !spareDepth()
  if (isMissing) addEntry(pageStack, spareDepth() + 1)
  hasPopupEntry = isSiteCovered.value
  spareCount = spareDepth()
}

/** Whether the user has pressed back and so left a spare entry. */
export const hasLeftSpareEntry = () => spareDepth() < spareCount

/** Handles a press of back that has left a spare entry. Returns whether the page itself should close. */
export function handleSpareBack() {
  if (!topPage()?.siteUsesHistory) {
    interceptBack()
    return false
  }
  hasPopupEntry = false
  const isMeant = isSiteCovered.value || (needsSpareEntry.value && !spareDepth())
  if (isMeant) return !interceptBack() && pageStack.length > 1
  // Nothing is open any more that this press could close, so it goes to the site.
  history.back()
  return false
}
