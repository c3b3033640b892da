/**
 * How to open and close pages:
 * - `push('/pagesProperty/snap/reportRecordDetail', { id })` opens a page above the current one. The new page reads `usePageQuery().id`.
 * - `redirect` replaces the current page, and `relaunch` replaces all pages. `back()` closes the current page, and `back(2)` closes two.
 * - Tabs: `switchTab` shows a tab and closes all pages that aren't tabs. Values can only be given to a tab by `relaunch`. `push` and
 *   `redirect` can't open a tab.
 * - Order: the functions take effect in the order of the calls, even if nobody awaits them. A promise rejects if its page can't open.
 * - Guards: a function that is added with `addNavigationGuard` can stop each of these except `back`.
 * - Channels: after `const { channel } = await push(…)`, both pages can use `emit` and `on`. The new page's end is
 *   `usePage().openerChannel`. It has to listen from its setup on, because a channel doesn't store messages.
 */
export { formatAddress, homePath, parseAddress, type Address, type Query, type QueryValues } from './address'
export { arePagesHidden, NavigationError, pageStack, createPageCheck, topPage, type Page } from './openPages'
export {
  back, goBackBySite, goBackInSite, goForwardInSite, navigateAfter, openAddress, prepareSiteReturn, pressBack, push, redirect, relaunch,
  reopenPages, switchTab, type OpenedPage,
} from './navigation'
export { isInView } from './navigationQueue'
export { addNavigationGuard, preloadPage, type NavigationGuard } from './loadPage'
export { openFirstPage } from './followBrowser'
export {
  closeOnBack, continueInBackground, findPage, onBackPress, onOutdated, onPageHide, onPageScroll, onPageShow, onPullDownRefresh,
  onReachBottom, onTabItemTap, refreshTopPage, useFailureReport, useIsPageVisible, usePage, usePageQuery, useRetry, useErrorNotice,
} from './hooks'
export { couldReadFooterNotes, useFooterNote } from './footerNotes'
export { findRoute, setRoutes, type PageAddress, type PagePath, type FeatureRoutes } from './routes'
export { mayOpenPage } from './links'
export { queueModal, clearPopupQueue, isPopupDue, queuePopup } from './popupQueue'
export { default as TabBar } from './TabBar.vue'
export { setTabBadge } from './tabBar'
export { default as PageHost } from './PageHost.vue'
export { default as SiteButtons } from './SiteButtons.vue'
export { default as SiteName } from './SiteName.vue'
