/** What is open once somebody has signed in or out. */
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

/** Where the user is, with the page on top that they were about to open, if any. */
export function rememberWantedPages(page?: Place) {
  wanted = [...pageStack.filter(open => !isSigningIn(open)), ...page ? [page] : []]
}
export const forgetWantedPages = () => void (wanted = [])

function endQuestions() {
  endTurns()
  dismissDialogs()
}

/** Whose a new token is. Answers nothing when the service doesn't say, and the user would rather close what is open. */
async function findAccount(token: string) {
  for (;;) {
    const account = await getInfo(token).catch(() => undefined)
    if (account?.user) return account
    const text = '网络不稳定，暂时无法恢复登录前打开的页面'
    const { confirm, isDismissed } = await modal({ title: '提示', text, cancelText: '全部关闭', confirmText: '重试' })
    if (!confirm && !isDismissed) return undefined
  }
}

/** The page that the sign-in covers. */
function findCovered() {
  const place = pageStack.findIndex(page => isSigningIn(page))
  return place < 0 ? topPage() : pageStack[place - 1]
}

/**
 * Where every way to sign in ends. Whose session had ended goes on where they were. What one user had open isn't shown to another:
 * all of it is closed. Until the service has said who it is, nothing changes, and nobody gets to the pages below. Answers then; the
 * rest is still being `loaded`.
 */
export async function startSession(token: string, { isByLink = false } = {}) {
  const { userId } = store.userInfo
  const pages = wanted
  forgetWantedPages()
  const tab = pages.find(({ path }) => findRoute(path)?.tab)
  // An app that begins anew meanwhile begins with whoever it is.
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
    // A guest who has left the login page meanwhile goes on where they are, too.
    const place = isBack ? findCovered() : userId || isSigningIn() ? undefined : topPage()
    return place ?? (tab ? formatAddress(tab) : homeAddress)
  })).catch(() => {})
  const others = pages.filter(page => page !== tab && !pageStack.some(({ visit }) => visit === page.visit))
  if (others.length && (isBack || !userId)) void reopen(others).catch(() => {})
  return { loaded }
}

/** Whoever takes the phone next finds nothing open. */
export async function closeAllPages() {
  setSignedInByLink(false)
  forgetWantedPages()
  endQuestions()
  // Without a network the login page may be missing; the home is always there.
  await goOnAfter(async () => '/pagesSub/login/login').catch(() => relaunch(homeAddress)).catch(() => {})
}
