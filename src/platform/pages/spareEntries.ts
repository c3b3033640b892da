/** With a spare history entry, the browser's back button closes an open popup instead of leaving the app. */
import { computed } from 'vue'
import { dismissTopDialog, isDialogOpen } from '../dialogs'
import { hasClosedByItself, notePress } from './closedByItself'
import { addEntry, historyDepth, moveBySteps, moveToEntry, replaceEntry, spareDepth } from './history'
import { pageStack, topPage } from './openPages'

export function interceptBack() {
  const wasForPopup = hasClosedByItself.value
  hasClosedByItself.value = false
  notePress()
  return wasForPopup || dismissTopDialog() || Boolean(topPage()?.events.emitUntilHandled('backPress'))
}

export const closeTopPopup = () => (isDialogOpen() || [...topPage()?.popups ?? []].some(isOpen => isOpen())) && interceptBack()

function expectsBack() {
  const { backHandlers = [], popups = [] } = topPage() ?? {}
  return hasClosedByItself.value || isDialogOpen() || [...backHandlers, ...popups].some(isAwaited => isAwaited())
}
export const needsSpareEntry = computed(() => pageStack.length === 1 && (pageStack[0].siteUsesHistory || expectsBack()))
export const isSiteCovered = computed(() => Boolean(topPage()?.siteUsesHistory) && expectsBack())

/** The number of spare entries. Right after the user has pressed back, `spareDepth()` is smaller. */
let spareCount = 0
let hasPopupEntry = false

export const hasSpareEntries = () => spareCount > 0
export function resetSpareEntries() {
  spareCount = 0
  hasPopupEntry = false
}

export const moveToTopEntry = () => moveToEntry(pageStack.length + spareCount)
export const rewriteEntry = () => replaceEntry(pageStack, spareCount)
/** A new page replaces a spare entry, except after an outside site. */
export const nextEntryWriter = () => spareCount && !topPage()?.siteUsesHistory ? replaceEntry : addEntry

/** While a page opens, the back button needs a spare entry to cancel the opening. */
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

/** Old spare entries stay, because removing them could move the site to its previous page. */
function updateSiteEntries() {
  const page = topPage()!
  if (!page.entryPlaces) storeEntryPlace()
  const isMissing = isSiteCovered.value ? !hasPopupEntry : needsSpareEntry.value && !spareDepth()
  if (isMissing) addSiteEntry()
  page.hasEntryOverSite ||= isSiteCovered.value
  hasPopupEntry = isSiteCovered.value
  spareCount = spareDepth()
}

function storeEntryPlace() {
  const page = topPage()!
  // After a reload, the browser may still have later entries, so the first place is too high until the app adds an entry.
  const places = page.entryPlaces?.slice(0, spareDepth()).map(place => Math.min(place, history.length - 1)) ?? []
  places[spareDepth()] = history.length
  page.entryPlaces = places
}

function addSiteEntry() {
  addEntry(pageStack, spareDepth() + 1)
  storeEntryPlace()
}

/** The site can't leave its page by this. */
export async function goBackForSite(steps: number) {
  const page = topPage()
  if (!page?.hasEntryOverSite) return
  hasClosedByItself.value = false // The user hasn't pressed back.
  if (isSiteCovered.value) return
  // Only the place of the last entry is known for sure, so the app goes back from there.
  if (page.entryPlaces?.[spareDepth()] !== history.length) addSiteEntry()
  const ownPlaces = page.entryPlaces!.filter(Boolean)
  const sitePlaces = []
  // At each entry of the app, the site is the same as at the entry before it.
  for (let place = ownPlaces[0]; place <= history.length; place++) if (!ownPlaces.includes(place + 1)) sitePlaces.push(place)
  const goal = sitePlaces.at(-1 - steps)
  // `history.go(0)` would load the app again.
  if (goal && goal < history.length) await moveBySteps(goal - history.length, true)
}

export const hasLeftSpareEntry = () => spareDepth() < spareCount

/** Returns whether the page itself should close. */
export function handleSpareBack() {
  if (!topPage()?.siteUsesHistory) {
    interceptBack()
    return false
  }
  hasPopupEntry = false
  const isForApp = isSiteCovered.value || (needsSpareEntry.value && !spareDepth())
  if (isForApp) return !interceptBack() && pageStack.length > 1
  // No popup is open that this press could close, so the press goes to the site.
  history.back()
  return false
}
