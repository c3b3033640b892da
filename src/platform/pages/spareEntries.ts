/**
 * Back should close what is open on a page. On the first page the browser would leave the app instead, and with an outside site it
 * would go back inside the site. So the history gets a spare entry with the same pages: back leaves that entry, and the app notices.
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

/** Closes what lies over the page, but never the page itself. */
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
 * The number of spare entries. `spareDepth` says at which one the browser is: after a press of back it is an earlier one, until the
 * app has reacted.
 */
let spares = 0
/** With an outside site, one spare entry is for what covers the site. It comes after the entries of the site's own steps. */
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

/** Adds the spare entries that are needed now. While a page is opening, back cancels it. */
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

/** Used spare entries stay here, since removing them could also take the site a step back. */
function keepForSite() {
  const isMissing = siteIsCovered.value ? !isCoverKept : backIsAwaited.value && !spareDepth()
  if (isMissing) addEntry(pageStack, spareDepth() + 1)
  isCoverKept = siteIsCovered.value
  spares = spareDepth()
}

/** Whether the user has pressed back and so left a spare entry. */
export const hasLeftSpare = () => spareDepth() < spares

/** Handles that press. Returns whether the page itself should close. */
export function takeSparePress() {
  if (!topPage()?.holdsSite) {
    backIsTaken()
    return false
  }
  isCoverKept = false
  const isMeant = siteIsCovered.value || (backIsAwaited.value && !spareDepth())
  if (isMeant) return !backIsTaken() && pageStack.length > 1
  // The sheet for which the press was meant is already closed, so the press goes to the site.
  history.back()
  return false
}
