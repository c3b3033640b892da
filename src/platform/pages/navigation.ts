/** Opens and closes pages. Each page has an entry in the browser's history, and all tabs share the first entry. */
import type { Channel } from '../events'
import { leaveApp } from '../lifecycle'
import { wait } from '../timers'
import { formatAddress, homePath, parseAddress, type Address, type QueryValues } from './address'
import {
  addEntry, currentUserMark, historyDepth, leaveSiteEntries, moveToEntry, replaceEntry, setEntryUser, type HistoryPage,
} from './history'
import { sanitizeLink, type LinkSender } from './links'
import { loadIfAllowed, loadPage, makeCancellable, stopOpening } from './loadPage'
import { latestNavigation, queueNavigation } from './navigationQueue'
import { createPage, NavigationError, openPages, pageStack, topPage, type Page } from './openPages'
import { findRoute, type PageAddress } from './routes'
import { goBackForSite, hasSpareEntries, interceptBack, moveToTopEntry, nextEntryWriter, updateSpareEntries } from './spareEntries'
import { updateStack } from './updateStack'

export interface OpenedPage {
  id: number
  channel: Channel
}

let opening: { address: string, navigation: Promise<unknown>, page: Promise<OpenedPage> } | undefined

/** A second tap doesn't open the page twice. */
export function push<Text extends string>(address: PageAddress<Text>, values?: QueryValues): Promise<OpenedPage> {
  const place = parseAddress(address, values)
  const fullAddress = formatAddress(place)
  if (opening?.address === fullAddress && opening.navigation === latestNavigation()) return opening.page
  const page = queueNavigation(async () => {
    try {
      await updateSpareEntries(true)
      const { id, channelForOpener } = await openAbove([place], true)
      return { id, channel: channelForOpener }
    } finally {
      if (opening?.address === fullAddress) opening = undefined
    }
  })
  opening = { address: fullAddress, navigation: latestNavigation(), page }
  return page
}

export const reopenPages = (places: HistoryPage[]) => queueNavigation(() => openAbove(places))

/** Only the last of the new pages loads now. The others load when the user goes back to them. */
async function openAbove(places: HistoryPage[], slidesIn = false) {
  const depth = pageStack.length
  const below = [...pageStack, ...places.slice(0, -1).map(createPage)]
  const page = await makeCancellable(loadNewPage(places.at(-1)!, below)).finally(moveToTopEntry)
  page.slidesIn ||= slidesIn
  const writeFirst = nextEntryWriter()
  await updateStack([...below, page], [])
  places.forEach((_, index) => (index ? addEntry : writeFirst)(pageStack.slice(0, depth + index + 1)))
  return page
}

async function loadNewPage(place: HistoryPage, below: Page[]) {
  const page = createPage(place)
  if (page.route.tab) throw new NavigationError('tab', `"${page.path}" is a tab page`)
  await loadIfAllowed(page, below)
  return page
}

export function redirect<Text extends string>(address: PageAddress<Text>, values?: QueryValues) {
  return queueNavigation(async () => {
    const below = pageStack.slice(0, -1)
    const page = await loadNewPage(parseAddress(address, values), below).finally(moveToTopEntry)
    await replacePages([...below, page], pageStack.slice(-1))
  })
}

export function relaunch<Text extends string>(address: PageAddress<Text>, values?: QueryValues) {
  return queueNavigation(() => openAsOnlyPage(parseAddress(address, values)))
}

async function openAsOnlyPage(address: Address) {
  const page = createPage(address)
  await loadIfAllowed(page)
  await replacePages([page], [...openPages])
}

export function switchTab(address: string) {
  return queueNavigation(() => showTab(parseAddress(address).path))
}

export async function showTab(path: string) {
  const page = openPages.find(open => open.path === path && open.route.tab) ?? createPage({ path, query: {} })
  if (!page.route.tab) throw new NavigationError('unknown', `"${path}" is no tab page`)
  await loadIfAllowed(page)
  await replacePages([page], openPages.filter(open => !open.route.tab))
}

async function replacePages(next: Page[], closed: Page[]) {
  await updateStack(next, closed)
  await moveToEntry(next.length)
  replaceEntry(next)
}

/** The address may lead to a tab, which `push` can't open. */
export async function openAddress(given: string, open: (address: string) => Promise<unknown> = push, sender?: LinkSender) {
  const address = sanitizeLink(given, sender)
  const { path, query } = parseAddress(address)
  const show = Object.keys(query).length ? relaunch : switchTab
  await (findRoute(path)?.tab ? show(address) : open(address))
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
      await replacePages([topPage()!], openPages.filter(open => open !== topPage()))
      throw error
    }
  }).finally(allowBack)
}

/** Outside sites open again, because they don't know yet that the user has signed in. */
async function returnToPage(page: Page) {
  const kept = pageStack.slice(0, pageStack.indexOf(page) + 1)
  await goBackTo(kept.map(open => open.showsSite ? createPage(open) : open))
  await leaveClosedEntries()
}

/** Goes back without asking the page's listeners. */
export function back(steps = 1) {
  const pageAtPress = topPage()
  return queueNavigation(async () => {
    if (pageStack.length > 1) {
      await goBackTo(pageStack.slice(0, Math.max(1, pageStack.length - steps)))
      await leaveClosedEntries()
    } else if (!topPage()?.route.tab) await showTab(homePath)
    else if (topPage() === pageAtPress) {
      await moveToEntry(1)
      leaveApp()
    }
  })
}

/** Shows the last of these pages, and closes the others of the stack. */
export async function goBackTo(pages: Page[], slidesOut = true) {
  await loadPage(pages.at(-1)!, pages.slice(0, -1))
  topPage()!.slidesOut = slidesOut
  await updateStack(pages, pageStack.filter(page => !pages.includes(page)))
}

/** The browser stays at the latest entry of an outside site, because each step back would move the site to its previous page. */
const leaveClosedEntries = () => moveToEntry(pageStack.length, topPage()?.siteUsesHistory ? historyDepth : undefined)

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
