export { formatAddress, homePath, parseAddress, type Address, type Query, type QueryValues } from './address'
export { NavigationError, pageStack, rememberPlace, topPage, type Page } from './openPages'
export {
  addGuard, back, goOnAfter, isInView, openAddress, openFirstPage, preparePage, pressBack, push, redirect, relaunch, reopen, stepBack,
  stepForward, switchTab, type Guard, type OpenedPage,
} from './stack'
export {
  closeOnBack, onBackPress, onOutdated, onPageHide, onPageScroll, onPageShow, onPullDownRefresh, onReachBottom, onTabItemTap,
  reportOutdated, useFailureReport, useIsSeen, usePage, usePageQuery, useRetry, useTrouble,
} from './hooks'
export { findRoute, setPages, type PageAddress, type PagePath, type Pages } from './routes'
export { isOpenTo } from './links'
export { askInTurn, endTurns, isNext, lineUp } from './turns'
export { default as TabBar } from './TabBar.vue'
export { setTabBadge } from './tabBar'
export { default as PageHost } from './PageHost.vue'
export { default as SiteButtons } from './SiteButtons.vue'
export { default as SiteName } from './SiteName.vue'
