/** Changes which pages are open, and tells them whether they are in view. */
import { nextTick } from 'vue'
import { leaveDialogs } from '../dialogs'
import { endFullScreen, isInForeground } from '../lifecycle'
import { blockTaps } from '../taps/newViews'
import { isBusy, leftPages, openPages, pageStack, topPage, type Page } from './openPages'
import { resetSpareEntries } from './spareEntries'

export function setShown(page: Page | undefined, shown: boolean) {
  // A repeated call emits nothing, so listeners hear `show` and `hide` only when the state
  // changes.
  if (!page || page.shown === shown) return
  page.shown = shown
  page.events.emit(shown ? 'show' : 'hide')
}

/** Tabs that are in neither list stay open, but out of view. */
export async function updateStack(next: Page[], closed: Page[]) {
  const before = topPage()
  const top = next.at(-1)!
  if (before !== top) {
    resetSpareEntries()
    const focused = document.activeElement as HTMLElement | null
    focused?.blur() // Closes the phone's keyboard.
    if (document.fullscreenElement) void endFullScreen()
  }
  if (before && before !== top) {
    // A closed page gets no `hide` here, but further down if it is still busy and enters
    // `leftPages`.
    if (!closed.includes(before)) setShown(before, false)
    if (!before.route.tab || !top.route.tab) void blockTaps()
  }
  pageStack.splice(0, pageStack.length, ...next)
  leaveDialogs()
  const kept = openPages.filter(page => !closed.includes(page))
  // With T, A and B open, `next` as A, C and `closed` as B, this gives T, A, C: kept pages hold
  // their order and new ones follow.
  openPages.splice(0, openPages.length, ...kept, ...next.filter(page => !kept.includes(page)))
  // A closed page that is still busy stays listed until a later call finds it idle or open again.
  leftPages.splice(0, leftPages.length, ...[...leftPages, ...closed].filter(page => isBusy(page) && !openPages.includes(page)))
  for (const page of leftPages) setShown(page, false)
  await nextTick()
  if (isInForeground()) setShown(top, true)
}
