import { shallowRef } from 'vue'
import { getInfo } from '@/api/account'
import type { ApiError } from '@/api/failures'
import { getLocalToken, setLocalToken, takeTokenOfAnotherTab } from '@/api/localToken'
import { appEvents } from '@/platform/appEvents'
import { dismissDialogs, onAnyPage } from '@/platform/dialogs'
import { blockRestart, restart } from '@/platform/lifecycle'
import { measureAge } from '@/platform/now'
import {
  arePagesHidden, clearPopupQueue, findRoute, formatAddress, navigateAfter, NavigationError, pageStack, relaunch, reopenPages, topPage,
} from '@/platform/pages'
import { store } from '@/store'
import { sessionLink, setSessionLink, storeSessionLink } from './sessionLink'

const homeAddress = '/pages/home/home'
type Place = Parameters<typeof reopenPages>[0][number]
export const wantedPages = shallowRef<Place[]>([])

export const isSigningIn = (page = topPage()) => /^pagesSub\/(login|tvr)\//.test(page?.path ?? '')

export function rememberWantedPages(page?: Place) {
  const places = [...pageStack.filter(open => !isSigningIn(open)), ...page ? [page] : []]
  wantedPages.value = places.map(({ path, query, visit }) => ({ path, query, visit }))
}

let wantedAction: (() => unknown) | undefined
/** Guests are asked to sign in. `act` runs after that, unless they leave the login page. Somebody else may have signed in meanwhile. */
export const runAfterSignIn = (act: () => unknown) => void (wantedAction = act)
export function askGuestToSignIn(act: () => unknown) {
  if (appEvents.emitUntilHandled('sessionExpired')) runAfterSignIn(act)
}

export function forgetWantedPages() {
  wantedPages.value = []
  wantedAction = undefined
}

/** Guests may look around before they sign in, and then still want to see what somebody has shared with them. */
let refusedLink: { page: Place, age: () => number } | undefined
const halfAnHour = 1800_000
export function rememberRefusedLink(page: Place) {
  if (!findRoute(page.path)?.countsVisit) refusedLink = { page, age: measureAge() }
}
export function returnToRefusedLink() {
  const isPageWanted = wantedPages.value.some(({ path }) => !findRoute(path)?.tab)
  if (refusedLink && !isPageWanted && refusedLink.age() < halfAnHour) rememberWantedPages(refusedLink.page)
}

function endQuestions() {
  clearPopupQueue()
  dismissDialogs()
}

const logFailure = (error: ApiError) => console.warn('登录后加载失败', error.code)

async function findAccount(token: string, declined?: AbortSignal) {
  for (;;) {
    const account = await getInfo(token).catch(() => undefined)
    if (account?.user || declined?.aborted) return account
    const text = '网络不稳定，暂时无法恢复登录前打开的页面'
    const { confirm, isDismissed } = await onAnyPage.modal({ title: '提示', text, cancelText: '不恢复', confirmText: '重试' })
    if (!confirm && !isDismissed) return undefined
  }
}

function findCovered() {
  const place = pageStack.findIndex(page => isSigningIn(page))
  return place < 0 ? topPage() : pageStack[place - 1]
}

interface SessionStart {
  /** The visit to the page whose link signs in. Anybody can make a link, so the account may be a stranger's. */
  link?: string
  /** Nobody is signed in if this happens before the account has loaded. */
  declined?: AbortSignal
}

const untilAborted = (signal?: AbortSignal) =>
  new Promise<undefined>(resolve => signal?.addEventListener('abort', () => resolve(undefined)))

/** If another user has signed in, all open pages close, so that nobody sees the previous user's data. */
export async function startSession(token: string, { link = '', declined }: SessionStart = {}) {
  const { userId } = store.userInfo
  const pages = wantedPages.value
  const act = wantedAction
  forgetWantedPages()
  refusedLink = undefined
  const tab = pages.find(({ path }) => findRoute(path)?.tab)
  // Both are stored before the account loads, because the app may restart meanwhile.
  storeSessionLink(link)
  if (userId) setLocalToken(token)
  const accountLoad = userId ? findAccount(token, declined) : undefined
  // A navigation would block the button to leave.
  if (declined) await Promise.race([accountLoad, untilAborted(declined)])
  let isSameUser = false
  let loaded: Promise<unknown> = Promise.resolve()

  await blockRestart(navigateAfter(async () => {
    if (declined?.aborted) {
      storeSessionLink(sessionLink.value)
      if (userId) setLocalToken(store.token)
      throw new NavigationError('left', 'the user left before the sign-in was complete')
    }
    const account = await accountLoad
    isSameUser = Boolean(account) && account!.user!.userId === userId
    endQuestions()
    loaded = isSameUser ? store.RenewLogin(token, account!) : store.StartLogin(token, account)
    loaded.catch(logFailure)
    setSessionLink(isSameUser && !sessionLink.value ? '' : link)
    const place = isSameUser ? findCovered() : userId || link || isSigningIn() ? undefined : topPage()
    return place ?? (tab ? formatAddress(tab) : homeAddress)
  })).catch(() => {})
  const pagesToReopen = pages.filter(page => page !== tab && !pageStack.some(({ visit }) => visit === page.visit))
  if (isSameUser || !userId) {
    const reopened = pagesToReopen.length ? reopenPages(pagesToReopen).catch(() => {}) : Promise.resolve()
    void reopened.then(act)
  }
  return { loaded }
}

/** Another browser tab has signed in or out. The open pages stay only if the same user has signed in. */
export async function followOtherTab() {
  const token = takeTokenOfAnotherTab()
  if (token === undefined) return
  arePagesHidden.value = true
  endQuestions()
  const { userId } = store.userInfo
  const account = token && userId ? await findAccount(token) : undefined
  if (!account || account.user!.userId !== userId || getLocalToken() !== token) {
    await relaunch(homeAddress).catch(() => {})
    return restart()
  }
  store.RenewLogin(token, account).catch(logFailure)
  if (pageStack.some(page => isSigningIn(page))) await navigateAfter(async () => findCovered() ?? homeAddress).catch(() => {})
  arePagesHidden.value = false
}

/** The next user must not see any data of the previous one. */
export async function closeAllPages() {
  setSessionLink('')
  forgetWantedPages()
  refusedLink = undefined
  endQuestions()
  // Without a network the login page may not load. The home page always does.
  await navigateAfter(async () => '/pagesSub/login/login').catch(() => relaunch(homeAddress)).catch(() => {})
}
