/** Loads a page's screen before the page opens, unless a guard refuses the page or the user goes back meanwhile. */
import { markRaw } from 'vue'
import { loadModule } from '../release'
import { parseAddress, type Address } from './address'
import { moveToEntry, replaceEntry } from './history'
import { queueNavigation } from './navigationQueue'
import { NavigationError, pageStack, type Page } from './openPages'
import { loadScreen } from './screens'
import { nextEntryWriter } from './spareEntries'

/** A guard must not wait for another navigation, because that navigation waits for the guard. */
export type NavigationGuard = (target: Address) => boolean | Promise<boolean>

const guards = new Set<NavigationGuard>()

/** A guard that returns false has to tell the user why. */
export function addNavigationGuard(guard: NavigationGuard) {
  guards.add(guard)
  return () => void guards.delete(guard)
}

export async function loadIfAllowed(page: Page, below?: Page[]) {
  for (const guard of guards) {
    if (!await guard(page)) throw new NavigationError('refused', `"${page.path}" is not open now`)
  }
  await loadPage(page, below)
}

let loadingPage: Page | undefined

/** `below` are the pages that will lie under this one. */
export async function loadPage(page: Page, below: Page[] = []) {
  if (page.screen) return
  loadingPage = page
  const prepareRestart = () => queueNavigation(() => openAfterRestart([...below, page]))
  try {
    page.screen = markRaw(await loadModule(() => loadScreen(page.path), () => loadingPage === page, prepareRestart))
  } catch (error) {
    console.error(`"${page.path}" did not load`, error)
    throw new NavigationError('load', `"${page.path}" did not load`)
  }
}

/** If the app has to restart before it can load a page, it finds the page in the browser's history afterwards. */
async function openAfterRestart(pages: Page[]) {
  if (pages.length > pageStack.length) return nextEntryWriter()(pages)
  await moveToEntry(pages.length)
  replaceEntry(pages)
}

export const preloadPage = (address: string) => loadScreen(parseAddress(address).path)

let cancelOpening: (() => void) | undefined

/** While `opening` runs, `stopOpening` can end it. */
export function makeCancellable<Result>(opening: Promise<Result>) {
  const stopped = new Promise<never>((_, reject) => {
    cancelOpening = () => reject(new NavigationError('left', 'the user went back before the page was open'))
  })
  return Promise.race([opening, stopped]).finally(() => (cancelOpening = undefined))
}

/** Returns false if no page is opening that the user can stop. */
export function stopOpening() {
  if (!cancelOpening) return false
  loadingPage = undefined
  cancelOpening()
  return true
}
