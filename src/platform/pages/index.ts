export { formatAddress, homePath, parseAddress, type Address, type Query, type QueryValues } from './address'
export {
  addGuard, back, isInView, NavigationError, openAddress, openFirstPage, preparePage, pressBack, push, redirect, relaunch,
  rememberPlace, reopen, stack as pageStack, stepBack, stepForward, switchTab, topPage, type Guard, type OpenedPage, type Page,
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
export { default as BrowserButton } from './BrowserButton.vue'
export { default as SiteName } from './SiteName.vue'
