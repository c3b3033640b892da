/**
 * The back button should first close an open popup. But on the first page the browser would leave the app, and on a page with an outside
 * site it would go back inside that site. So the app adds a spare entry with the same pages to the history. The back button then only
 * leaves this entry. The app notices that and closes the popup.
 */
import { computed } from 'vue'
import { dismissTopDialog, isDialogOpen } from '../dialogs'
import { hasClosedByItself, press } from '../taps'
import { addEntry, historyDepth, replaceEntry, spareDepth, travelTo } from './history'
import { pageStack, topPage } from './openPages'

/** Returns whether a dialog or the page itself has handled the press of back. */
export function backIsTaken() {
  const isLate = hasClosedByItself.value
  hasClosedByItself.value = false
  press()
  return isLate || dismissTopDialog() || Boolean(topPage()?.events.isTaken('backPress'))
}

/** Closes the popup or dialog on top, but never the page itself. Returns whether there was one. */
export const closeCover = () => (isDialogOpen() || [...topPage()?.covers ?? []].some(isOpen => isOpen())) && backIsTaken()

function isCovered() {
  const { backAwaited = [], covers = [] } = topPage() ?? {}
  return hasClosedByItself.value || isDialogOpen() || [...backAwaited, ...covers].some(isAwaited => isAwaited())
}
/** Whether the first page has something open that back should close. */
export const backIsAwaited = computed(() => pageStack.length === 1 && (pageStack[0].holdsSite || isCovered()))
/** Whether something covers an outside site. */
export const siteIsCovered = computed(() => Boolean(topPage()?.holdsSite) && isCovered())

/**
 * The number of spare entries. `spareDepth` is the one at which the browser is now. After a press of back it is smaller, until the app has
 * reacted.
 */
let spares = 0
/** True if a spare entry was added for a popup that covers an outside site. This entry comes after those of the site's own pages. */
let isCoverKept = false

export const hasSpares = () => spares > 0
/** Resets the count when another page shows. */
export function forgetSpares() {
  spares = 0
  isCoverKept = false
}

/** Moves the browser back to the entry of the present page. */
export const stay = () => travelTo(pageStack.length + spares)
/** Writes the present pages into the browser's entry. */
export const rewriteEntry = () => replaceEntry(pageStack, spares)
/** Returns how to write a new page into the history. It replaces a spare entry, unless that belongs to an outside site. */
export const writeDeeper = () => spares && !topPage()?.holdsSite ? replaceEntry : addEntry

/** Adds the spare entries that are needed now. One is also needed while a page opens, so that the back button can cancel that. */
export async function keepInApp(isOpening = false) {
  if (historyDepth() !== pageStack.length) return // The user has moved on, which is handled next.
  if (topPage()?.holdsSite) return keepForSite()
  if (pageStack.length !== 1) return
  const awaited = isOpening || backIsAwaited.value
  const isMissing = awaited && !spares && !spareDepth()
  await travelTo(awaited && !isMissing ? 2 : 1)
  if (isMissing) addEntry(pageStack, 1)
  spares = Number(awaited)
}

/**
 * Does the same on a page with an outside site. Here old spare entries aren't removed, since that could also take the site back to its
 * previous page.
 */
function keepForSite() {
  const isMissing = siteIsCovered.value ? !isCoverKept : backIsAwaited.value && !spareDepth()
  if (isMissing) addEntry(pageStack, spareDepth() + 1)
  isCoverKept = siteIsCovered.value
  spares = spareDepth()
}

/** Whether the user has pressed back and so left a spare entry. */
export const hasLeftSpare = () => spareDepth() < spares

/** Handles a press of back that has left a spare entry. Returns whether the page itself should close. */
export function takeSparePress() {
  if (!topPage()?.holdsSite) {
    backIsTaken()
    return false
  }
  isCoverKept = false
  const isMeant = siteIsCovered.value || (backIsAwaited.value && !spareDepth())
  if (isMeant) return !backIsTaken() && pageStack.length > 1
  // Nothing is open any more that this press could close, so it goes to the site.
  history.back()
  return false
}
