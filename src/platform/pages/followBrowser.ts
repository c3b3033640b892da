/** Opens the first page, and then follows the user through the browser's history. */
import { watch } from 'vue'
import { lifecycle, onBackKey } from '../lifecycle'
import { debounce } from '../timers'
import { homePath, parseAddress } from './address'
import { watchFirstBack } from './firstBack'
import {
  historyDepth, isOtherUsersEntry, moveToEntry, prepareEntryRenewal, replaceEntry, startHistory, type HistoryPage,
} from './history'
import { refreshTopPage } from './hooks'
import { sanitizeLink } from './links'
import { loadIfAllowed, makeCancellable, stopOpening } from './loadPage'
import { goBackInSite, goBackTo, pressBack, push, showTab, switchTab } from './navigation'
import { queueNavigation, showNavigationError } from './navigationQueue'
import { createPage, NavigationError, pageStack, topPage, type Page } from './openPages'
import { queueModal } from './popupQueue'
import { findRoute } from './routes'
import {
  handleSpareBack, hasLeftSpareEntry, interceptBack, isSiteCovered, moveToTopEntry, needsSpareEntry, rewriteEntry,
} from './spareEntries'
import { setShown, updateStack } from './updateStack'

export function openFirstPage(markUser: () => string) {
  const pagesInHistory = startHistory({
    readWritten: readTypedAddress,
    markUser,
    onMove(pages, isAnimated) {
      stopOpening()
      void queueNavigation(() => syncWithHistory(pages, isAnimated))
    },
    missed: ({ path, query }) => void (findRoute(path)?.tab ? switchTab(path) : push(path, query)),
    takeBack: () => void queueNavigation(moveToTopEntry),
  })
  const first = isOtherUsersEntry() ? [parseAddress(homePath)] : pagesInHistory
  watchSpareEntries()
  watchFirstBack(needsSpareEntry, interceptBack)
  onBackKey(() => void (topPage()?.siteUsesHistory ? goBackInSite() : pressBack()))
  renewEntriesOnTap()
  lifecycle.on('show', () => setShown(topPage(), true))
  lifecycle.on('hide', () => setShown(topPage(), false))
  lifecycle.on('focus', refreshTopPage)
  return queueNavigation(() => openFirst(first))
}

/** A typed address can't be trusted, because it may come from a link or another app. */
const readTypedAddress = (address: string) => sanitizeLink(/^\/*$/.test(address) ? homePath : address, 'otherApp')

function watchSpareEntries() {
  const update = () => void queueNavigation(async () => {}) // Each navigation ends with `updateSpareEntries`.
  // A spare entry stays for a moment after its popup has closed, because another popup may open.
  const updateSoon = debounce(update, 50)
  watch([needsSpareEntry, isSiteCovered], (now, before) => {
    const hasOpened = now.some((isOpen, index) => isOpen && !before[index])
    if (hasOpened) update()
    else updateSoon()
  })
}

/** An iPhone's back button skips entries that were added without a tap, so a tap adds such an entry again. */
function renewEntriesOnTap() {
  window.addEventListener('click', () => {
    const renew = !topPage()?.siteUsesHistory && prepareEntryRenewal()
    if (renew) void queueNavigation(renew)
  }, { capture: true })
}

async function openFirst(places: HistoryPage[]) {
  await moveToEntry(places.length) // If a popup was open before the reload, the browser is still at a spare entry.
  await openPagesOfEntry(places, []).catch((error) => {
    showNavigationError(error, explainLink)
    return showTab(homePath)
  })
}

/** Other messages follow at a start, so this one stays until the user has read it. */
const explainLink = (text: string) => queueModal(modal => modal({ text, showCancel: false, confirmText: '知道了' }))

/** The browser has already moved to the entry with these pages. */
async function syncWithHistory(pages: HistoryPage[], isAnimated: boolean) {
  if (isOtherUsersEntry()) {
    await moveToTopEntry()
    return rewriteEntry()
  }
  if (historyDepth() === pageStack.length) {
    if (!hasLeftSpareEntry() || !handleSpareBack()) return
    await goBackTo(pageStack.slice(0, -1))
    return moveToEntry(pageStack.length)
  }
  const steps = pageStack.length - pages.length
  if (steps === 1 && interceptBack()) return moveToTopEntry()
  try {
    if (steps > 0) await goBackTo(pageStack.slice(0, pages.length), !isAnimated)
    else if (steps < 0) await openPagesOfEntry(pages.slice(steps), pageStack)
  } catch (error) {
    const { path } = pages.at(-1)!
    const isTab = findRoute(path)?.tab
    if (pageStack.length) await moveToTopEntry()
    else if (!isTab) {
      showNavigationError(error)
      return openFirst(pages.slice(0, -1))
    }
    if (!isTab) throw error
    await showTab(path)
  }
}

async function openPagesOfEntry(places: HistoryPage[], below: Page[]) {
  const depth = historyDepth()
  const pages = [...below, ...places.map(createPage)]
  const top = pages.at(-1)!
  if (pages.length > 1 && top.route.tab) throw new NavigationError('tab', `"${top.path}" is a tab page`)
  try {
    await makeCancellable(loadIfAllowed(top, pages.slice(0, -1)))
  } catch (error) {
    if (historyDepth() === depth) throw error
  }
  if (historyDepth() !== depth) return // The user has gone to another entry. `syncWithHistory` handles that next.
  await updateStack(pages, [])
  replaceEntry(pageStack)
}
