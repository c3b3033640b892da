/** The open pages and their state. */
import { shallowReactive, type Component } from 'vue'
import { createChannel, createEvents, type Channel } from '../events'
import type { Address } from './address'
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
  /** An action on the page has failed, so the page may be out of date. */
  actionFailed: () => unknown
  /** The user tries again to load what has failed on the page. */
  retry: () => unknown
}

export interface Page extends Address {
  readonly id: number
  /** The id of this visit to the page. A reload keeps the id, and every new visit gets a new id. */
  readonly visit: string
  readonly route: Route
  readonly events: ReturnType<typeof createEvents<PageEvents>>
  /** Exchanges messages with the page that opened this one. */
  readonly openerChannel: Channel
  /** The other end of `openerChannel`. The page that opened this one uses it. */
  readonly channelForOpener: Channel
  title: string
  /** Each function returns whether a part of the page wants to handle the back button. */
  readonly backHandlers: Set<() => boolean>
  /** Popups and sheets of the page. Each function returns whether one is open. */
  readonly popups: Set<() => boolean>
  /** Each function returns why a part of the page is out of date, if it is. */
  readonly loadErrors: Set<() => string | undefined>
  /** The page slides in when it opens, but not when the user comes back to it. */
  slidesIn: boolean
  /** The page slides out when back closes it. */
  slidesOut: boolean
  /** The page shows an outside site with entries in the browser's history, so the back button first goes back inside the site. */
  siteUsesHistory?: boolean
  /** An outside site fills the page. */
  showsSite?: boolean
  /** The address of an untrusted outside site, which shows below the title because the title may be false. */
  untrustedSite?: string
  /** Opens the outside site in the phone's browser, which some sites need. */
  openInBrowser?: () => void
  /**
   * True while the page waits for the answer to a change. The page loads no data meanwhile, because its own change would look like another
   * person's.
   */
  isChangePending?: boolean
  /** The element that scrolls. */
  scroller?: HTMLElement
  /** The height of the buttons at the foot, in px. */
  footerHeight: number
  /** A text above those buttons. */
  footerNote?: string
  /** Missing until the page's code has loaded. After a reload, a covered page loads when the user goes back to the page. */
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

/** All open pages in the order in which they opened, also tabs that don't show now. */
export const openPages = shallowReactive<Page[]>([])
/** The page that shows now is the last one. The back button leads to the pages before it. */
export const pageStack = shallowReactive<Page[]>([])

export const topPage = () => pageStack.at(-1)
/** Returns a function that tells later whether the user is still on the present page. */
export function createPageCheck() {
  const page = topPage()
  return () => !page || topPage() === page
}

let pageCount = 0

export function createPage({ path, query, visit }: HistoryPage): Page {
  const route = findRoute(path)
  if (!route) throw new NavigationError(path === forbiddenPath ? 'closed' : 'unknown', `no page at "${path}"`)
  const [openerChannel, channelForOpener] = createChannel()
  const events = createEvents<PageEvents>()
  return shallowReactive({
    path: route.path, query, id: ++pageCount, visit: visit || Math.random().toString(36).slice(2, 10), route, events,
    openerChannel, channelForOpener,
    backHandlers: shallowReactive(new Set()), popups: shallowReactive(new Set()), loadErrors: shallowReactive(new Set()),
    title: route.title, slidesIn: false, slidesOut: false, footerHeight: 0, shown: false,
  })
}
