export { formatAddress, homePath, parseAddress, type Address, type Query, type QueryValues } from './address'
export { NavigationError, pageStack, createPageCheck, topPage, type Page } from './openPages'
export {
  addNavigationGuard, arePagesHidden, back, goBackInSite, goForwardInSite, isInView, navigateAfter, openAddress, openFirstPage, preloadPage,
  pressBack, push, redirect, relaunch, reopenPages, switchTab, type NavigationGuard, type OpenedPage,
} from './stack'
export {
  closeOnBack, continueInBackground, onBackPress, onOutdated, onPageHide, onPageScroll, onPageShow, onPullDownRefresh, onReachBottom,
  onTabItemTap, refreshTopPage, useFailureReport, useIsPageVisible, usePage, usePageQuery, useRetry, useErrorNotice,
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
