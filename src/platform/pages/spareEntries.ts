/**
 * A press of back closes what is open on a page. On the first page it would leave the app instead, and over an outside page it
 * would turn that page. So the browser's history has a spare entry there, of the same pages as the one below: the press leaves
 * the spare one, and the app hears of it.
 */
import { computed } from 'vue'
import { dismissTopDialog, isDialogOpen } from '../dialogs'
import { hasClosedByItself, press } from '../taps'
import { addEntry, historyDepth, replaceEntry, spareDepth, travelTo } from './history'
import { pageStack, topPage } from './openPages'

/** Whether a dialog or the page itself takes the press of back. */
export function backIsTaken() {
  const isLate = hasClosedByItself.value
  hasClosedByItself.value = false
  press()
  return isLate || dismissTopDialog() || Boolean(topPage()?.events.isTaken('backPress'))
}

/** For a key that only closes what lies over the page. */
export const closeCover = () => (isDialogOpen() || [...topPage()?.covers ?? []].some(isOpen => isOpen())) && backIsTaken()

function isCovered() {
  const { backAwaited = [], covers = [] } = topPage() ?? {}
  return hasClosedByItself.value || isDialogOpen() || [...backAwaited, ...covers].some(isAwaited => isAwaited())
}
/** On the first page, something is there for back to close. */
export const backIsAwaited = computed(() => pageStack.length === 1 && (pageStack[0].holdsSite || isCovered()))
/** Something lies over an outside page. */
export const siteIsCovered = computed(() => Boolean(topPage()?.holdsSite) && isCovered())

/**
 * So many spare entries the app counts on. `spareDepth` tells at which one the browser stands: at an earlier one once the user
 * has pressed back, until the app has followed.
 */
let spares = 0
/** Over an outside page, one of them is for what lies over it. The entries of that page's own steps lie before it. */
let isCoverKept = false

export const hasSpares = () => spares > 0
/** Another page shows, which begins without any. */
export function forgetSpares() {
  spares = 0
  isCoverKept = false
}

/** Takes the browser back to where the app is, whatever its buttons did meanwhile. */
export const stay = () => travelTo(pageStack.length + spares)
/** Writes the pages shown into the entry at which the browser stands. */
export const rewriteEntry = () => replaceEntry(pageStack, spares)
/** How a page that opens on top is written: a spare entry makes room for it, but not one between an outside page's own steps. */
export const writeDeeper = () => spares && !topPage()?.holdsSite ? replaceEntry : addEntry

/** Has as many spare entries as are needed now. A page that is opening is there for back to give up. */
export async function keepInApp(isOpening = false) {
  if (historyDepth() !== pageStack.length) return // the user has moved on, which comes next
  if (topPage()?.holdsSite) return keepForSite()
  if (pageStack.length !== 1) return
  const awaited = isOpening || backIsAwaited.value
  const isMissing = awaited && !spares && !spareDepth()
  await travelTo(awaited && !isMissing ? 2 : 1)
  if (isMissing) addEntry(pageStack, 1)
  spares = Number(awaited)
}

/** Entries that have done their service stay: the site may have moved since, and would be led back with them. */
function keepForSite() {
  const isMissing = siteIsCovered.value ? !isCoverKept : backIsAwaited.value && !spareDepth()
  if (isMissing) addEntry(pageStack, spareDepth() + 1)
  isCoverKept = siteIsCovered.value
  spares = spareDepth()
}

/** A press of back has left a spare entry. */
export const hasLeftSpare = () => spareDepth() < spares

/** Does what that press was for; answers whether it was for the page itself, which is to close. */
export function takeSparePress() {
  if (!topPage()?.holdsSite) {
    backIsTaken()
    return false
  }
  isCoverKept = false
  const isMeant = siteIsCovered.value || (backIsAwaited.value && !spareDepth())
  if (isMeant) return !backIsTaken() && pageStack.length > 1
  // It was for something that has been closed since: the press is the site's.
  history.back()
  return false
}
