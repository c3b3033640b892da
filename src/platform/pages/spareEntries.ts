/**
 * Lets the browser's back button close an open popup, instead of leaving the app or going back inside an outside site. The app adds a spare
 * entry with the same pages to the history, and closes the popup when the user leaves this entry.
 */
import { computed } from 'vue'
import { dismissTopDialog, isDialogOpen } from '../dialogs'
import { hasClosedByItself, notePress } from '../taps'
import { addEntry, historyDepth, replaceEntry, spareDepth, moveToEntry } from './history'
import { pageStack, topPage } from './openPages'

/**
 * Returns true if an open dialog or the page has handled a press of back, or if the press was meant for a popup that has just closed by
 * itself.
 */
export function interceptBack() {
  const wasForPopup = hasClosedByItself.value
  hasClosedByItself.value = false
  notePress()
  return wasForPopup || dismissTopDialog() || Boolean(topPage()?.events.emitUntilHandled('backPress'))
}

/** Closes the popup or dialog on top, but never the page itself. Returns whether there was one. */
export const closeTopPopup = () => (isDialogOpen() || [...topPage()?.popups ?? []].some(isOpen => isOpen())) && interceptBack()

function expectsBack() {
  const { backHandlers = [], popups = [] } = topPage() ?? {}
  return hasClosedByItself.value || isDialogOpen() || [...backHandlers, ...popups].some(isAwaited => isAwaited())
}
/** True if the first page needs a spare entry, because it shows an outside site or has something open that back should close. */
export const needsSpareEntry = computed(() => pageStack.length === 1 && (pageStack[0].siteUsesHistory || expectsBack()))
/** Whether the page shows an outside site, and something on top of it that back should close. */
export const isSiteCovered = computed(() => Boolean(topPage()?.siteUsesHistory) && expectsBack())

/** The number of spare entries. Right after a press of back, `spareDepth()` is smaller than this number. */
let spareCount = 0
/** True if a popup over an outside site has its own spare entry, which comes after the entries of the site's pages. */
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
/** Returns the function that writes a new page into the history. The new page replaces a spare entry, except after an outside site. */
export const nextEntryWriter = () => spareCount && !topPage()?.siteUsesHistory ? replaceEntry : addEntry

/**
 * Adds a spare entry if one is needed now, or removes it. While a page opens, the back button needs a spare entry to cancel the opening.
 */
export async function updateSpareEntries(isOpening = false) {
  if (historyDepth() !== pageStack.length) return // The user has gone to another entry. `syncWithHistory` handles that next.
  if (topPage()?.siteUsesHistory) return updateSiteEntries()
  if (pageStack.length !== 1) return
  const isNeeded = isOpening || needsSpareEntry.value
  const isMissing = isNeeded && !spareCount && !spareDepth()
  await moveToEntry(isNeeded && !isMissing ? 2 : 1)
  if (isMissing) addEntry(pageStack, 1)
  spareCount = Number(isNeeded)
}

/**
 * Like `updateSpareEntries`, for a page with an outside site. Old spare entries stay, because removing them could move the site to its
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
  const isForApp = isSiteCovered.value || (needsSpareEntry.value && !spareDepth())
  if (isForApp) return !interceptBack() && pageStack.length > 1
  // Nothing is open any more that this press could close, so it goes to the site.
  history.back()
  return false
}
