/** Decides which pages are open after somebody has signed in or out. */
import { getInfo } from '@/api/account'
import { setLocalToken } from '@/api/localToken'
import { dismissDialogs, modal } from '@/platform/dialogs'
import { blockRestart } from '@/platform/lifecycle'
import { clearPopupQueue, findRoute, formatAddress, navigateAfter, pageStack, relaunch, reopenPages, topPage } from '@/platform/pages'
import { store } from '@/store'
import { setSignedInByLink } from './signedInByLink'

const homeAddress = '/pages/home/home'
type Place = Parameters<typeof reopenPages>[0][number]
let wanted: Place[] = []

export const isSigningIn = (page = topPage()) => /^pagesSub\/(login|tvr)\//.test(page?.path ?? '')

/** Remembers the open pages and the page that the user wanted to open. They open again after the sign-in. */
export function rememberWantedPages(page?: Place) {
  wanted = [...pageStack.filter(open => !isSigningIn(open)), ...page ? [page] : []]
}
export const forgetWantedPages = () => void (wanted = [])

function endQuestions() {
  clearPopupQueue()
  dismissDialogs()
}

/** Returns the account to which a new token belongs. If the server doesn't answer, the user can try again or close all pages. */
async function findAccount(token: string) {
  for (;;) {
    const account = await getInfo(token).catch(() => undefined)
    if (account?.user) return account
    const text = '网络不稳定，暂时无法恢复登录前打开的页面'
    const { confirm, isDismissed } = await modal({ title: '提示', text, cancelText: '全部关闭', confirmText: '重试' })
    if (!confirm && !isDismissed) return undefined
  }
}

/** Returns the page below the login page. */
function findCovered() {
  const place = pageStack.findIndex(page => isSigningIn(page))
  return place < 0 ? topPage() : pageStack[place - 1]
}

/**
 * Starts a session after any kind of sign-in. If the same user has signed in again, their open pages show again. For another user all
 * pages close, so that they see no data of the previous one. It settles when the app knows who the user is. `loaded` settles when all
 * their data has loaded.
 */
export async function startSession(token: string, { isByLink = false } = {}) {
  const { userId } = store.userInfo
  const pages = wanted
  forgetWantedPages()
  const tab = pages.find(({ path }) => findRoute(path)?.tab)
  // The new token is stored at once, so that the app uses it if it restarts meanwhile.
  if (userId) setLocalToken(token)
  let isBack = false
  let loaded: Promise<unknown> = Promise.resolve()

  await blockRestart(navigateAfter(async () => {
    const account = userId ? await findAccount(token) : undefined
    isBack = Boolean(account) && account!.user!.userId === userId
    endQuestions()
    loaded = isBack ? store.RenewLogin(token, account!) : store.StartLogin(token, account)
    loaded.catch(error => console.warn('登录后加载失败', error.code))
    setSignedInByLink(isByLink && !isBack)
    // A guest who has already left the login page stays on the present page.
    const place = isBack ? findCovered() : userId || isSigningIn() ? undefined : topPage()
    return place ?? (tab ? formatAddress(tab) : homeAddress)
  })).catch(() => {})
  const others = pages.filter(page => page !== tab && !pageStack.some(({ visit }) => visit === page.visit))
  if (others.length && (isBack || !userId)) void reopenPages(others).catch(() => {})
  return { loaded }
}

/** Closes all pages, so that the next user sees no data of this one. */
export async function closeAllPages() {
  setSignedInByLink(false)
  forgetWantedPages()
  endQuestions()
  // Without a network the login page may not load. The home always does.
  await navigateAfter(async () => '/pagesSub/login/login').catch(() => relaunch(homeAddress)).catch(() => {})
}
