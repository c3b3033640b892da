/*
 * Decides before a page opens whether the user may see it, and tells them what is missing if not.
 * The guard first loads the account data that the target needs, then looks for the first obstacle:
 * sign-in, staff rights, community or house. An obstacle is a function that shows its question or
 * message, so code can look for one without disturbing the user. The lists of routes are in
 * `config`, which starts with the built-in rules and is replaced when the server sends usable
 * ones. Tab pages skip these checks.
 */
import type { ApiError } from '@/api/failures'
import { getNavigationConfig, type NavigationConfig } from '@/api/pageAccess'
import { approvalStates } from '@/api/states'
import { envConfig } from '@/envConfig'
import { type ModalOptions, toast } from '@/platform/dialogs'
import { now } from '@/platform/now'
import { addNavigationGuard, queueModal, findRoute, formatAddress, parseAddress, push, topPage, type Address } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { parseUrl } from '@/utils/urlQuery'
import { refreshHouses } from './houses'
import { defaultNavigationConfig, staffEntries } from './pageAccessRules'
import { isSigningIn, rememberRefusedLink, rememberWantedPages } from './wantedPage'

const configKey = 'nav_route_config'
const fetchedAtKey = 'nav_route_config_fetched_at'
const halfAnHour = 1800000

const alwaysAllowedRoutes = [
  '/pages/home/home',
  '/pagesSub/login/login',
  '/pagesSub/login/register',
  '/pagesSub/login/bindPhone',
  '/pagesSub/login/forgetPassword',
  '/pagesSub/login/harmonyPrivacy',
  '/pagesSub/tvr/login',
  '/pagesSub/aiCorvi/shareView',
  '/pagesSub/agreement/children-privacy',
  '/pagesSub/agreement/face-protection',
  '/pagesSub/agreement/privacy-infomation',
  '/pagesSub/agreement/privacy-policy',
  '/pagesSub/agreement/software-agreement',
  '/pagesSub/agreement/third-infomation',
  '/pagesSub/agreement/user-agreement',
]

/** The server's lists may still contain old addresses. */
function currentRoute(route: string) {
  const found = findRoute(String(route).slice(1))
  return found ? `/${found.path}` : route
}

let config = defaultNavigationConfig
let fetching: Promise<NavigationConfig> | undefined

const stripRouteQuery = (url = '') => url.split('?')[0]
const isAlwaysAllowedRoute = (route: string) => alwaysAllowedRoutes.includes(route)

function routeInList(list: unknown, route: string) {
  if (!Array.isArray(list)) return false
  // The exact match comes first. After it each entry is translated, so an old address in a list
  // still covers the page that has it now.
  return list.includes(route) || list.some(entry => currentRoute(entry) === route)
}

/**
 * Makes every list a real array, so that the checks needn't handle missing ones. A missing house
 * or community list becomes empty and guards no page; the built-in rules don't fill it in.
 */
function normalizeNavigationConfig(raw: unknown): NavigationConfig | undefined {
  if (!raw || typeof raw !== 'object') return undefined
  const given = raw as Partial<NavigationConfig>
  const list = (value: unknown): string[] => Array.isArray(value) ? [...value] : []
  return {
    loginWhiteList: [...new Set(list(given.loginWhiteList).map(currentRoute))],
    needBindHouse: list(given.needBindHouse),
    currentCommunityNeedBind: list(given.currentCommunityNeedBind),
    chooseCommunityAccess: list(given.chooseCommunityAccess),
    version: given.version || now(),
    enabledCount: given.enabledCount || 0,
  }
}

const differs = (a: NavigationConfig, b: NavigationConfig) =>
  (['version', 'enabledCount'] as const).some(key => (Number(a[key]) || 0) !== (Number(b[key]) || 0))

function apply(candidate: NavigationConfig) {
  config = candidate
  setStorage(configKey, candidate)
  setStorage(fetchedAtKey, now())
}

export function fetchNavigationConfig(_force = false, onlyIfChanged = false) {
  // Calls during a running request share its promise, so the first caller's `onlyIfChanged` counts
  // for them all. A failed request leaves `config` as it was and doesn't reject.
  fetching ??= (async () => {
    try {
      const candidate = normalizeNavigationConfig((await getNavigationConfig()).data)
      if (candidate && (!onlyIfChanged || differs(candidate, config))) apply(candidate)
    } catch (error) {
      console.warn('获取导航拦截配置失败，使用本地兜底配置:', error)
    }
    fetching = undefined
    return config
  })()
  return fetching
}

export async function loadNavigationConfig(force = false) {
  const fetchedAt = Number(getStorage(fetchedAtKey))
  return force || !fetchedAt || now() - fetchedAt > halfAnHour ? fetchNavigationConfig() : config
}

/**
 * Returns a function that shows the question unless it's already open, so several refused pages
 * don't pile up copies. If the question is dismissed or disappears, `onAnswer` isn't called, so
 * that never counts as a no.
 */
function createQuestion(question: ModalOptions, onAnswer: (confirm: boolean) => void) {
  let open = false
  return (text = question.text) => {
    if (open) return
    open = true
    void queueModal(modal => modal({ ...question, text })).then((answer) => {
      open = false
      if (answer && !answer.isDismissed) onAnswer(answer.confirm)
    })
  }
}

/**
 * All pages share one login question. If another page is refused while it's open, this address
 * changes, and the answer applies to the latest page.
 */
let wantedUrl = ''
const askForLogin = createQuestion({
  title: '提示', text: '当前未登录，是否前往登录？', cancelText: '暂不登录', confirmText: '去登录',
}, (confirm) => {
  if (!confirm) return
  rememberWantedPages(parseAddress(wantedUrl))
  void push('/pagesSub/login/login')
})

function promptLogin(url = '') {
  if (isSigningIn()) {
    rememberWantedPages(parseAddress(url))
    return toast('请先登录')
  }
  wantedUrl = url
  askForLogin()
}

const promptChooseCommunity = createQuestion({
  title: '温馨提示', cancelText: '取消', confirmText: '去选择',
}, confirm => void (confirm && push('/pagesSub/house/house-select/houseSelectPage')))

const promptHouseCertification = createQuestion({
  title: '房屋业主认证', text: '您当前未认证房屋，是否前往认证？', cancelText: '再想想', confirmText: '去认证',
}, confirm => void (confirm && push('/pagesSub/house/addHouse')))

/**
 * The buttons are reversed here: confirming means to wait, and cancelling opens the applications.
 */
const promptHouseReviewPending = createQuestion({
  title: '温馨提示', text: '您的房屋绑定申请正在审核中，请稍后重试', cancelText: '查看记录', confirmText: '再等等',
}, confirm => void (confirm || push('/pagesSub/house/apply')))

function isMerchantMall(url: string) {
  const { path, query } = parseAddress(url)
  const target = parseUrl(query.url)
  if (path !== 'pagesSub/webview/commonwebview' || !target) return false
  const { query: inHash } = parseAddress(target.hash)
  // `merId` can stand in the query before the hash or inside the hash; the one before it wins,
  // even if it's empty.
  const merchant = target.searchParams.get('merId') ?? inHash.merId
  return target.origin === new URL(envConfig.MALL_URL).origin && merchant === String(envConfig.MALL_MERCHANT_CODE)
}

type Obstacle = () => void

function houseObstacle(): Obstacle | undefined {
  const { houseId, approvalStatus } = store.currentHouse
  if (houseId && approvalStatus === approvalStates.pending) {
    const hasOther = store.houseList.some(house => house.approvalStatus === approvalStates.approved)
    return () => hasOther ? promptChooseCommunity('当前房屋正在审核中，请选择已通过审核的房屋') : promptHouseReviewPending()
  }
  // A house without a status passes here; a status other than approved doesn't.
  if (!houseId || (approvalStatus && approvalStatus !== approvalStates.approved)) return () => promptHouseCertification()
}

const chooseFirst: Obstacle = () => promptChooseCommunity('请先选择小区后再访问该功能')

function communityObstacle(communityId?: string): Obstacle | undefined {
  if (!communityId) return chooseFirst
  // Right after a start `houseList` is still empty, but the phone has stored the current house.
  const houses = [store.currentHouse, ...store.houseList]
  const states = houses.filter(house => house.communityId === communityId).map(({ approvalStatus }) => approvalStatus)
  if (states.includes(approvalStates.approved)) return
  return () => states.length ? promptHouseReviewPending() : promptChooseCommunity('您当前选择的小区与绑定的房屋不匹配，请前往选择小区')
}

/**
 * A staff page is open to the user if its own address, or the one `staffEntries` gives for it, is
 * in one of their menus or on the home page. Queries in those addresses don't matter.
 */
function isStaffPageOfOthers(route: string) {
  if (!staffEntries[route]) return false
  const { moduleMenuList, commonModuleList, bannerList, canteenList } = store.homePageConfig
  const given = [
    ...[...store.menuList, ...store.myMenuList].map(({ menuRoute }) => menuRoute),
    ...[moduleMenuList, commonModuleList, bannerList, canteenList].flat().map(({ routeAddress }) => routeAddress),
  ]
  return !given.some(address => [route, staffEntries[route]].includes(`/${parseAddress(address ?? '').path}`))
}

function isOpenToAll(url: string) {
  const route = stripRouteQuery(url)
  return routeInList(config.loginWhiteList, route) || isAlwaysAllowedRoute(route) || isMerchantMall(url)
}

/**
 * The order matters: pages open to all come before the sign-in, and the first list that contains
 * the route decides alone. A route in `chooseCommunityAccess` needs just a community, even if
 * `needBindHouse` has it too.
 */
function findObstacle(url: string): Obstacle | undefined {
  const route = stripRouteQuery(url)
  if (isOpenToAll(url)) return
  if (!store.token) return () => promptLogin(url)
  if (isStaffPageOfOthers(route)) return () => toast('您没有该功能的使用权限')
  const communityId = store.currentCommunity.communityId || store.currentCommunity.id
  if (routeInList(config.chooseCommunityAccess, route)) return communityId ? undefined : chooseFirst
  if (routeInList(config.currentCommunityNeedBind, route)) return houseObstacle() ?? communityObstacle(communityId)
  if (routeInList(config.needBindHouse, route)) return houseObstacle()
}

function checkRouteAccess({ url = '' }: { url?: string }) {
  const obstacle = findObstacle(url)
  obstacle?.()
  return !obstacle
}

export const needsLogin = (url: string) => !store.token && !isOpenToAll(url)

/**
 * The page was let through with the data known so far. Once the account is loaded, the check runs
 * again, but only if that page is still on top, or its question would show over another page.
 */
async function checkWithAccount(target: Address) {
  await store.ensureAccount()
  if (topPage()?.path === target.path) checkRouteAccess({ url: formatAddress(target) })
}

/**
 * Returns false only if the needed account data can't be loaded; true doesn't mean that the page
 * is allowed. A signed-out user gets true as well, and then checkRouteAccess() asks them to sign
 * in.
 */
async function hasAccount(target: Address) {
  const lists = [config.needBindHouse, config.currentCommunityNeedBind, config.chooseCommunityAccess]
  const route = `/${target.path}`
  const url = formatAddress(target)
  const isForStaff = Boolean(staffEntries[route])
  const isUserKnown = Boolean(store.userInfo.userId) || isAlwaysAllowedRoute(route)
  if (!store.token || (isUserKnown && !isForStaff && !lists.some(list => routeInList(list, route)))) return true
  // If the known data shows no obstacle, the page needn't wait for the server, and a missing
  // account is loaded in the background.
  if (isUserKnown && !isForStaff && !findObstacle(url)) {
    if (!store.isAccountLoaded()) void checkWithAccount(target).catch(() => {}) // The app checks again when the next page opens.
    return true
  }
  try {
    await store.ensureAccount()
    // The menus may be missing or old, so they're loaded again before a staff page is refused.
    if (isStaffPageOfOthers(route)) await Promise.all([store.GetMenuList(), store.GetMyMenuList()])
    // A house may have been approved since the account was loaded.
    else if (findObstacle(url)) await refreshHouses()
    return true
  } catch (error) {
    if (isOpenToAll(url)) return true
    // With a 401 the sign-in no longer counts, so the wanted page is remembered.
    if ((error as ApiError).code === 401) rememberWantedPages(target)
    return false
  }
}

export function installNavigationGuard() {
  return addNavigationGuard(async (target) => {
    // hasAccount() has to come first, because checkRouteAccess() shows its question at once and
    // would otherwise judge by old data.
    const isAllowed = Boolean(findRoute(target.path)?.tab)
      || (await hasAccount(target) && checkRouteAccess({ url: formatAddress(target) }))
    const isFirstPage = !topPage()
    if (!isAllowed && isFirstPage) rememberRefusedLink(target)
    return isAllowed
  })
}
