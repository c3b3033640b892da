/** What is open: every page with all that its frame and its parts know of it. */
import { shallowReactive, type Component } from 'vue'
import { createChannel, createEvents, type Channel } from '../events'
import type { Address } from './address'
import type { Visited } from './history'
import { closedPath } from './links'
import { findRoute, type Route } from './routes'

export interface PageEvents {
  show: () => void
  hide: () => void
  pullDownRefresh: () => unknown
  reachBottom: () => void
  scroll: (scrollTop: number) => void
  /** Tells whether the tab was shown already: the tap that brings it into view may mean less. */
  tabItemTap: (wasShown: boolean) => void
  backPress: () => boolean | void
  /** What somebody did here failed: the record may no longer be what the page shows. */
  actionFailed: () => unknown
  /** Something hasn't loaded, and the user wants another try: it may not be the only one. */
  retry: () => unknown
}

export interface Page extends Address {
  readonly id: number
  /**
   * The mark of this one visit: the same after a reload, and after back and forward. Whoever opens the page anew has another.
   */
  readonly visit: string
  readonly route: Route
  readonly events: ReturnType<typeof createEvents<PageEvents>>
  /** This page's end of the channel to the page that opened it. */
  readonly opener: Channel
  /** The opener's end of the same channel. */
  readonly opened: Channel
  title: string
  /** Each tells whether it would take a press of back now. */
  readonly backAwaited: Set<() => boolean>
  /** What opens over it: each tells whether it is open. */
  readonly covers: Set<() => boolean>
  /** Each tells why something shown here couldn't be brought up to date, if so. */
  readonly troubles: Set<() => string | undefined>
  /** It slides in over its opener; a page that comes back doesn't. */
  slides: boolean
  /** It slides out again when it is closed by a step back. */
  slidesOut: boolean
  /** The steps of the outside page that it shows are entries of the browser's history too, and its way back leads through them. */
  holdsSite?: boolean
  /** It shows an outside page that fills it. */
  showsSite?: boolean
  /** Whose page it shows, if that isn't trusted: who wrote the title may be anybody. */
  site?: string
  /** Opens in the phone's browser what an outside site shows here: some sites need one of their own. */
  openInBrowser?: () => void
  /** What was sent from here may have taken effect. Until somebody knows, the page doesn't catch up: the change may be its own. */
  isUnsure?: boolean
  /** What scrolls the page's content. */
  scroller?: HTMLElement
  /** So many px at its foot are covered by the page's buttons. */
  foot: number
  /** Stands above those buttons. */
  note?: string
  /** Missing until the page is shown for the first time: after a reload the pages below wait. */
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

/** Every open page in the order of opening, tab pages that live on while another tab shows included. */
export const openPages = shallowReactive<Page[]>([])
/** The way back: the page shown is the last one. */
export const pageStack = shallowReactive<Page[]>([])

export const topPage = () => pageStack.at(-1)
/** For what belongs to no page: tells later whether the user is still where they are now, if the app shows a page at all. */
export function rememberPlace() {
  const page = topPage()
  return () => !page || topPage() === page
}

let pageCount = 0

export function createPage({ path, query, visit }: Visited): Page {
  const route = findRoute(path)
  if (!route) throw new NavigationError(path === closedPath ? 'closed' : 'unknown', `no page at "${path}"`)
  const [opener, opened] = createChannel()
  const events = createEvents<PageEvents>()
  return shallowReactive({
    path: route.path, query, id: ++pageCount, visit: visit || Math.random().toString(36).slice(2, 10), route, events, opener, opened,
    backAwaited: shallowReactive(new Set()), covers: shallowReactive(new Set()), troubles: shallowReactive(new Set()),
    title: route.title, slides: false, slidesOut: false, foot: 0, shown: false,
  })
}
