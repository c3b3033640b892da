import { ref, shallowReactive, type Component } from 'vue'
import { createChannel, createEvents, type Channel } from '../events'
import { formatAddress, type Address } from './address'
import type { HistoryPage } from './history'
import { forbiddenPath } from './links'
import { findRoute, type Route } from './routes'

export interface PageEvents {
  show: () => void
  hide: () => void
  pullDownRefresh: () => unknown
  reachBottom: () => void
  scroll: (scrollTop: number) => void
  /** `wasShown` tells whether the tab was already in view when it was tapped. */
  tabItemTap: (wasShown: boolean) => void
  backPress: () => boolean | void
  outdated: () => unknown
  retry: () => unknown
}

export interface Page extends Address {
  readonly id: number
  /** The id of the user's visit to the page. A reload keeps it. */
  readonly visit: string
  readonly route: Route
  readonly events: ReturnType<typeof createEvents<PageEvents>>
  readonly openerChannel: Channel
  readonly channelForOpener: Channel
  title: string
  /** Each function returns whether a part of the page wants to handle the back button. */
  readonly backHandlers: Set<() => boolean>
  readonly popups: Set<() => boolean>
  readonly loadErrors: Set<() => string | undefined>
  slidesIn: boolean
  slidesOut: boolean
  /** The page shows an outside site with its own entries in the browser's history. */
  siteUsesHistory?: boolean
  /** How long the browser's history was when the app added each of its entries for this site. The index is the entry's `spareDepth`. */
  entryPlaces?: number[]
  /** The app has opened a popup over the site, and its entry for that now lies between the site's own ones. */
  hasEntryOverSite?: boolean
  /** Each function returns whether a part of the page still has to finish something after the user has left the page. */
  readonly tasks: Set<() => boolean>
  showsSite?: boolean
  /** The user can type on this page without a text field. */
  hearsKeys?: boolean
  untrustedSite?: string
  openInBrowser?: () => void
  isChangePending?: boolean
  scroller?: HTMLElement
  footerHeight: number
  /** The page's bottom bar shows the first of these texts. */
  readonly footerNotes: Set<() => string | undefined>
  showsFooterNotes: boolean
  /** Missing until the page's code has loaded. */
  screen?: Component
  shown: boolean
}

export class NavigationError extends Error {
  reason: 'unknown' | 'tab' | 'refused' | 'load' | 'left' | 'closed'

  constructor(reason: NavigationError['reason'], message: string) {
    super(message)
    this.reason = reason
  }
}

/** All open pages, and also the tabs that aren't visible now. */
export const openPages = shallowReactive<Page[]>([])
export const pageStack = shallowReactive<Page[]>([])
/** Pages that the user has left, but which still have to finish something. */
export const leftPages = shallowReactive<Page[]>([])
export const isBusy = ({ tasks }: Page) => [...tasks].some(isRunning => isRunning())
/** While another browser tab changes the session, the start screen covers the open pages. */
export const arePagesHidden = ref(false)

export const topPage = () => pageStack.at(-1)
export function createPageCheck() {
  const page = topPage()
  return () => !page || topPage() === page
}

export function attachScroller(page: Page, scroller: HTMLElement | null) {
  page.scroller = scroller ?? undefined
}

let pageCount = 0

/** If the page still does something in the background, the user comes back to it. */
export const createPage = (place: HistoryPage) =>
  leftPages.find(page => isBusy(page) && formatAddress(page) === formatAddress(place)) ?? createNewPage(place)

function createNewPage({ path, query, visit }: HistoryPage): Page {
  const route = findRoute(path)
  if (!route) throw new NavigationError(path === forbiddenPath ? 'closed' : 'unknown', `no page at "${path}"`)
  const [openerChannel, channelForOpener] = createChannel()
  const events = createEvents<PageEvents>()
  return shallowReactive({
    path: route.path, query, id: ++pageCount, visit: visit || Math.random().toString(36).slice(2, 10), route, events,
    openerChannel, channelForOpener,
    backHandlers: shallowReactive(new Set()), popups: shallowReactive(new Set()), loadErrors: shallowReactive(new Set()),
    tasks: shallowReactive(new Set()),
    footerNotes: shallowReactive(new Set()),
    title: route.title, slidesIn: false, slidesOut: false, footerHeight: 0, showsFooterNotes: false, shown: false,
  })
}
