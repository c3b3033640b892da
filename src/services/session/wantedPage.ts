/** Decides which pages are open after somebody has signed in or out. */
import { getInfo } from '@/api/account'
import { setLocalToken } from '@/api/localToken'
import { dismissDialogs, modal } from '@/platform/dialogs'
import { holdRestart } from '@/platform/lifecycle'
import { endTurns, findRoute, formatAddress, goOnAfter, pageStack, relaunch, reopen, topPage } from '@/platform/pages'
import { store } from '@/store'
import { setSignedInByLink } from './signedInByLink'

const homeAddress = '/pages/home/home'
type Place = Parameters<typeof reopen>[0][number]
let wanted: Place[] = []

export const isSigningIn = (page = topPage()) => /^pagesSub\/(login|tvr)\//.test(page?.path ?? '')

/** Notes the open pages, and the page that the user wanted to open, for after the sign-in. */
export function rememberWantedPages(page?: Place) {
  wanted = [...pageStack.filter(open => !isSigningIn(open)), ...page ? [page] : []]
}
export const forgetWantedPages = () => void (wanted = [])

function endQuestions() {
  endTurns()
  dismissDialogs()
}

/** Returns the user to whom a new token belongs. If the service doesn't answer, the user can try again or close all pages. */
async function findAccount(token: string) {
  for (;;) {
    const account = await getInfo(token).catch(() => undefined)
    if (account?.user) return account
    const text = '网络不稳定，暂时无法恢复登录前打开的页面'
    const { confirm, isDismissed } = await modal({ title: '提示', text, cancelText: '全部关闭', confirmText: '重试' })
    if (!confirm && !isDismissed) return undefined
  }
}

/** Returns the page below the sign-in. */
function findCovered() {
  const place = pageStack.findIndex(page => isSigningIn(page))
  return place < 0 ? topPage() : pageStack[place - 1]
}

/**
 * Every way to sign in ends here. The same user gets their open pages back. For another user all pages are closed, so that they see
 * nothing of the user before. This settles once the user is known; `loaded` settles when the rest has come.
 */
export async function startSession(token: string, { isByLink = false } = {}) {
  const { userId } = store.userInfo
  const pages = wanted
  forgetWantedPages()
  const tab = pages.find(({ path }) => findRoute(path)?.tab)
  // If the app restarts meanwhile, it starts with the new session.
  if (userId) setLocalToken(token)
  let isBack = false
  let loaded: Promise<unknown> = Promise.resolve()

  await holdRestart(goOnAfter(async () => {
    const account = userId ? await findAccount(token) : undefined
    isBack = Boolean(account) && account!.user!.userId === userId
    endQuestions()
    loaded = isBack ? store.RenewLogin(token, account!) : store.StartLogin(token, account)
    loaded.catch(error => console.warn('登录后加载失败', error.code))
    setSignedInByLink(isByLink && !isBack)
    // A guest who has left the login page stays where they are.
    const place = isBack ? findCovered() : userId || isSigningIn() ? undefined : topPage()
    return place ?? (tab ? formatAddress(tab) : homeAddress)
  })).catch(() => {})
  const others = pages.filter(page => page !== tab && !pageStack.some(({ visit }) => visit === page.visit))
  if (others.length && (isBack || !userId)) void reopen(others).catch(() => {})
  return { loaded }
}

/** Closes all pages, so that the next user sees nothing of this one. */
export async function closeAllPages() {
  setSignedInByLink(false)
  forgetWantedPages()
  endQuestions()
  // Without a network the login page may not load. The home always does.
  await goOnAfter(async () => '/pagesSub/login/login').catch(() => relaunch(homeAddress)).catch(() => {})
}
