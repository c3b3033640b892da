/** Each page has an entry in the browser's history, and all tabs share the first entry. */
import { markRaw, nextTick, ref, watch } from 'vue'
import { hideLoading, toast } from '../dialogs'
import type { Channel } from '../events'
import { isInForeground, leaveApp, lifecycle, onBackKey } from '../lifecycle'
import { loadModule } from '../release'
import { blockTaps } from '../taps/newViews'
import { debounce, wait } from '../timers'
import { formatAddress, homePath, parseAddress, type Address, type QueryValues } from './address'
import { watchFirstBack } from './firstBack'
import {
  addEntry, currentUserMark, historyDepth, isOtherUsersEntry, leaveSiteEntries, moveToEntry, prepareEntryRenewal, replaceEntry,
  setEntryUser, startHistory, type HistoryPage,
} from './history'
import { refreshTopPage } from './hooks'
import { sanitizeLink, type LinkSender } from './links'
import { createPage, isBusy, leftPages, NavigationError, openPages, pageStack, topPage, type Page } from './openPages'
import { queueModal } from './popupQueue'
import { findRoute, type PageAddress } from './routes'
import { loadScreen } from './screens'
import {
  goBackForSite, handleSpareBack, hasLeftSpareEntry, hasSpareEntries, interceptBack, isSiteCovered, moveToTopEntry, needsSpareEntry,
  resetSpareEntries, rewriteEntry, updateSpareEntries, nextEntryWriter,
} from './spareEntries'

/** A guard must not wait for another navigation, because that navigation waits for the guard. */
export type NavigationGuard = (target: Address) => boolean | Promise<boolean>

const guards = new Set<NavigationGuard>()

export async function isInView({ id }: Pick<Page, 'id'>) {
  await lastNavigation
  return topPage()?.id === id
}

/** A guard that returns false has to tell the user why. */
export function addNavigationGuard(guard: NavigationGuard) {
  guards.add(guard)
  return () => void guards.delete(guard)
}

async function runGuards(address: Address) {
  for (const guard of guards) {
    if (!await guard(address)) throw new NavigationError('refused', `"${address.path}" is not open now`)
  }
}

export const preloadPage = (address: string) => loadScreen(parseAddress(address).path)

let loadingPage: Page | undefined

async function loadPage(page: Page, below: Page[] = []) {
  if (page.screen) return
  loadingPage = page
  // If the app has to restart before it can load the page, it opens this page after the restart.
  const prepareRestart = () => queueNavigation(() => writeEntry([...below, page]))
  try {
    page.screen = markRaw(await loadModule(() => loadScreen(page.path), () => loadingPage === page, prepareRestart))
  } catch (error) {
    console.error(`"${page.path}" did not load`, error)
    throw new NavigationError('load', `"${page.path}" did not load`)
  }
}

async function writeEntry(pages: Page[]) {
  const isDeeper = pages.length > pageStack.length
  if (!isDeeper) await moveToEntry(pages.length)
  const write = isDeeper ? nextEntryWriter() : replaceEntry
  write(pages)
}

export function attachScroller(page: Page, scroller: HTMLElement | null) {
  page.scroller = scroller ?? undefined
}

function setShown(page: Page, shown: boolean) {
  if (page.shown === shown) return
  page.shown = shown
  page.events.emit(shown ? 'show' : 'hide')
}

async function updateStack(next: Page[], closed: Page[]) {
  const before = topPage()
  const top = next.at(-1)!
  if (before !== top) {
    resetSpareEntries();
    // Closes the phone's keyboard.
    (document.activeElement as HTMLElement | null)?.blur()
  }
  if (before && closed.includes(before)) hideLoading()
  else if (before && before !== top) setShown(before, false)
  if (before && before !== top && !(before.route.tab && top.route.tab)) void blockTaps()
  pageStack.splice(0, pageStack.length, ...next)
  const kept = openPages.filter(page => !closed.includes(page))
  openPages.splice(0, openPages.length, ...kept, ...next.filter(page => !kept.includes(page)))
  leftPages.splice(0, leftPages.length, ...[...leftPages, ...closed].filter(page => isBusy(page) && !openPages.includes(page)))
  for (const page of leftPages) setShown(page, false)
  await nextTick()
  if (isInForeground()) setShown(top, true)
}

const failures: Partial<Record<NavigationError['reason'], string>> = {
  unknown: '暂未开放',
  closed: '该页面不能从链接打开',
}

function showNavigationError(error: unknown, showText: (text: string) => unknown = toast) {
  if (!(error instanceof NavigationError)) return console.error('navigation failed', error)
  const text = failures[error.reason]
  if (text) showText(text)
}

let lastNavigation: Promise<unknown> = Promise.resolve()
export const isNavigationSlow = ref(false)
/** While another browser tab changes the session, the start screen covers the open pages. */
export const arePagesHidden = ref(false)

/** If a navigation fails, the user gets a message, so callers needn't show one. */
function queueNavigation<Result>(navigate: () => Promise<Result>) {
  const userMark = currentUserMark()
  const run = lastNavigation.then(async () => {
    setEntryUser(userMark)
    const slowTimer = setTimeout(() => (isNavigationSlow.value = true), 300)
    try {
      return await navigate().finally(() => updateSpareEntries())
    } finally {
      clearTimeout(slowTimer)
      isNavigationSlow.value = false
    }
  })
  lastNavigation = run.catch(showNavigationError)
  return run
}

let cancelOpening: (() => void) | undefined

export function stopOpening() {
  if (!cancelOpening) return false
  loadingPage = undefined
  cancelOpening()
  return true
}

function makeCancellable<Result>(work: Promise<Result>) {
  const stopped = new Promise<never>((_, reject) => {
    cancelOpening = () => reject(new NavigationError('left', 'the user went back before the page was open'))
  })
  return Promise.race([work, stopped]).finally(() => (cancelOpening = undefined))
}

export interface OpenedPage {
  id: number
  channel: Channel
}

let opening: { address: string, navigation: typeof lastNavigation, page: Promise<OpenedPage> } | undefined

/** A second tap doesn't open the page twice. */
export function push<Text extends string>(address: PageAddress<Text>, values?: QueryValues): Promise<OpenedPage> {
  const place = parseAddress(address, values)
  const fullAddress = formatAddress(place)
  if (opening?.address === fullAddress && opening.navigation === lastNavigation) return opening.page
  const page = queueNavigation(async () => {
    try {
      await updateSpareEntries(true)
      const page = await makeCancellable(loadNewPage(place, [...pageStack])).finally(moveToTopEntry)
      page.slidesIn = true
      const write = nextEntryWriter()
      await updateStack([...pageStack, page], [])
      write(pageStack)
      return { id: page.id, channel: page.channelForOpener }
    } finally {
      if (opening?.address === fullAddress) opening = undefined
    }
  })
  opening = { address: fullAddress, navigation: lastNavigation, page }
  return page
}

export function reopenPages(places: HistoryPage[]) {
  return queueNavigation(async () => {
    const below = [...pageStack, ...places.slice(0, -1).map(createPage)]
    const page = await makeCancellable(loadNewPage(places.at(-1)!, below)).finally(moveToTopEntry)
    let depth = pageStack.length + 1
    const write = nextEntryWriter()
    await updateStack([...below, page], [])
    write(pageStack.slice(0, depth))
    while (depth < pageStack.length) addEntry(pageStack.slice(0, ++depth))
  })
}

export function redirect<Text extends string>(address: PageAddress<Text>, values?: QueryValues) {
  return queueNavigation(async () => {
    const page = await loadNewPage(parseAddress(address, values), pageStack.slice(0, -1)).finally(moveToTopEntry)
    await updateStack([...pageStack.slice(0, -1), page], pageStack.slice(-1))
    await moveToEntry(pageStack.length)
    replaceEntry(pageStack)
  })
}

export function relaunch<Text extends string>(address: PageAddress<Text>, values?: QueryValues) {
  return queueNavigation(() => openAsOnlyPage(parseAddress(address, values)))
}

async function openAsOnlyPage(address: Address) {
  const page = createPage(address)
  await runGuards(page)
  await loadPage(page)
  await showOnlyPage(page, [...openPages])
}

/** `decide` returns an open page, or an address that replaces all open pages. */
export function navigateAfter(decide: () => Promise<Page | string>) {
  const allowBack = topPage()?.events.on('backPress', () => true)
  return queueNavigation(async () => {
    const next = await decide()
    setEntryUser(currentUserMark())
    if (typeof next !== 'string') return returnToPage(next)
    try {
      await openAsOnlyPage(parseAddress(next))
    } catch (error) {
      // The pages of the previous user must close even if the new page can't load.
      await showOnlyPage(topPage()!, openPages.filter(open => open !== topPage()))
      throw error
    }
  }).finally(allowBack)
}

async function returnToPage(page: Page) {
  const depth = pageStack.indexOf(page) + 1
  const sites = pageStack.slice(0, depth).filter(({ showsSite }) => showsSite)
  const next = pageStack.slice(0, depth).map(open => sites.includes(open) ? createPage(open) : open)
  await loadPage(next.at(-1)!, next.slice(0, -1))
  topPage()!.slidesOut = true
  await updateStack(next, [...pageStack.slice(depth), ...sites])
  await moveToEntry(depth, topPage()!.siteUsesHistory ? historyDepth : undefined)
}

export function switchTab(address: string) {
  return queueNavigation(() => showTab(parseAddress(address).path))
}

/** The address may lead to a tab, which `push` can't open. */
export async function openAddress(given: string, open: (address: string) => Promise<unknown> = push, sender?: LinkSender) {
  const address = sanitizeLink(given, sender)
  const { path, query } = parseAddress(address)
  const show = Object.keys(query).length ? relaunch : switchTab
  await (findRoute(path)?.tab ? show(address) : open(address))
}

/** A typed address can't be trusted, because it may come from a link or another app. */
const readTypedAddress = (address: string) => sanitizeLink(/^\/*$/.test(address) ? homePath : address, 'otherApp')

/** Goes back without asking the page's listeners. */
export function back(steps = 1) {
  const pageAtPress = topPage()
  return queueNavigation(async () => {
    if (pageStack.length > 1) {
      const depth = Math.max(1, pageStack.length - steps)
      await closePagesAbove(depth)
      // The browser stays at the latest entry of an outside site, because each step back would move the site to its previous page.
      await moveToEntry(depth, topPage()?.siteUsesHistory ? historyDepth : undefined)
    } else if (!topPage()?.route.tab) await showTab(homePath)
    else if (topPage() === pageAtPress) {
      await moveToEntry(1)
      leaveApp()
    }
  })
}

/** Call this function when the user presses back or swipes back. */
export function pressBack() {
  if (!stopOpening() && !interceptBack()) return back()
}

/** Only the browser can go back inside an outside site. */
export const goBackInSite = () => void (pageStack.length > 1 || hasSpareEntries() ? history.back() : pressBack())
export const goForwardInSite = () => history.forward()
let siteSteps = 0
/** Call this when the site itself asks to go back. */
export function goBackBySite(steps: number) {
  siteSteps += steps
  if (siteSteps > steps) return
  void queueNavigation(async () => {
    await wait(0) // The site may ask several times in a row.
    const allSteps = siteSteps
    siteSteps = 0
    return goBackForSite(allSteps)
  })
}
/** Call this before a site opens again on the same page. */
export const prepareSiteReturn = () => queueNavigation(leaveSiteEntries)

async function loadNewPage(place: HistoryPage, below: Page[]) {
  const page = createPage(place)
  if (page.route.tab) throw new NavigationError('tab', `"${page.path}" is a tab page`)
  await runGuards(page)
  await loadPage(page, below)
  return page
}

async function showTab(path: string) {
  const page = openPages.find(open => open.path === path && open.route.tab) ?? createPage({ path, query: {} })
  if (!page.route.tab) throw new NavigationError('unknown', `"${path}" is no tab page`)
  await runGuards(page)
  await loadPage(page)
  await showOnlyPage(page, openPages.filter(open => !open.route.tab))
}

async function showOnlyPage(page: Page, closed: Page[]) {
  await updateStack([page], closed)
  await moveToEntry(1)
  replaceEntry(pageStack)
}

async function closePagesAbove(depth: number, slidesOut = true) {
  await loadPage(pageStack[depth - 1], pageStack.slice(0, depth - 1))
  topPage()!.slidesOut = slidesOut
  await updateStack(pageStack.slice(0, depth), pageStack.slice(depth))
}

async function syncWithHistory(pages: HistoryPage[], isAnimated: boolean) {
  if (isOtherUsersEntry()) {
    await moveToTopEntry()
    return rewriteEntry()
  }
  if (historyDepth() === pageStack.length) {
    if (!hasLeftSpareEntry() || !handleSpareBack()) return
    await closePagesAbove(pageStack.length - 1)
    return moveToEntry(pageStack.length)
  }
  const steps = pageStack.length - pages.length
  if (steps === 1 && interceptBack()) return moveToTopEntry()
  try {
    if (steps > 0) await closePagesAbove(pages.length, !isAnimated)
    else if (steps < 0) await openAll(pages.slice(steps), pageStack)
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

async function openAll(places: HistoryPage[], below: Page[]) {
  const depth = historyDepth()
  const pages = places.map(createPage)
  const top = pages.at(-1)!
  if (below.length + pages.length > 1 && top.route.tab) throw new NavigationError('tab', `"${top.path}" is a tab page`)
  try {
    await makeCancellable(runGuards(top).then(() => loadPage(top, [...below, ...pages.slice(0, -1)])))
  } catch (error) {
    if (historyDepth() === depth) throw error
  }
  if (historyDepth() !== depth) return // The user has gone to another entry. `syncWithHistory` handles that next.
  await updateStack([...below, ...pages], [])
  replaceEntry(pageStack)
}

/** Other messages follow at a start, so this one stays until the user has read it. */
const explainLink = (text: string) => queueModal(modal => modal({ text, showCancel: false, confirmText: '知道了' }))

async function openFirst(places: HistoryPage[]) {
  await moveToEntry(places.length) // If a popup was open before the reload, the browser is still at a spare entry.
  await openAll(places, []).catch((error) => {
    showNavigationError(error, explainLink)
    return showTab(homePath)
  })
}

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
  const updateTopPage = (shown: boolean) => () => {
    const page = topPage()
    if (page) setShown(page, shown)
  }
  // A spare entry stays for a moment after its popup has closed, because another popup may open.
  const updateEntries = () => void queueNavigation(async () => {}) // each navigation ends with `updateSpareEntries`
  const updateEntriesSoon = debounce(updateEntries, 50)
  watch([needsSpareEntry, isSiteCovered], (now, before) => {
    const hasOpened = now.some((isOpen, index) => isOpen && !before[index])
    if (hasOpened) updateEntries()
    else updateEntriesSoon()
  })
  watchFirstBack(needsSpareEntry, interceptBack)
  onBackKey(() => void (topPage()?.siteUsesHistory ? goBackInSite() : pressBack()))
  // An iPhone's back button skips entries that were added without a tap, so a tap adds such an entry again.
  window.addEventListener('click', () => {
    const renew = !topPage()?.siteUsesHistory && prepareEntryRenewal()
    if (renew) void queueNavigation(renew)
  }, { capture: true })
  lifecycle.on('show', updateTopPage(true))
  lifecycle.on('hide', updateTopPage(false))
  lifecycle.on('focus', refreshTopPage)
  return queueNavigation(() => openFirst(first))
}
