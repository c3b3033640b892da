import { getInfo } from '@/api/account'
import { setLocalToken } from '@/api/localToken'
import { dismissDialogs, modal } from '@/platform/dialogs'
import { blockRestart } from '@/platform/lifecycle'
import { clearPopupQueue, findRoute, formatAddress, navigateAfter, pageStack, relaunch, reopenPages, topPage } from '@/platform/pages'
import { store } from '@/store'
import { setSignedInByLink } from './signedInByLink'

const homeAddress = '/pages/home/home'
type Place = Parameters<typeof reopenPages>[0][number]
let wantedPages: Place[] = []

export const isSigningIn = (page = topPage()) => /^pagesSub\/(login|tvr)\//.test(page?.path ?? '')

export function rememberWantedPages(page?: Place) {
  wantedPages = [...pageStack.filter(open => !isSigningIn(open)), ...page ? [page] : []]
}
export const forgetWantedPages = () => void (wantedPages = [])

function endQuestions() {
  clearPopupQueue()
  dismissDialogs()
}

async function findAccount(token: string) {
  for (;;) {
    const account = await getInfo(token).catch(() => undefined)
    if (account?.user) return account
    const text = '网络不稳定，暂时无法恢复登录前打开的页面'
    const { confirm, isDismissed } = await modal({ title: '提示', text, cancelText: '全部关闭', confirmText: '重试' })
    if (!confirm && !isDismissed) return undefined
  }
}

function findCovered() {
  const place = pageStack.findIndex(page => isSigningIn(page))
  return place < 0 ? topPage() : pageStack[place - 1]
}

/** If another user has signed in, all open pages close, so that nobody sees the previous user's data. */
export async function startSession(token: string, { isByLink = false } = {}) {
  const { userId } = store.userInfo
  const pages = wantedPages
  forgetWantedPages()
  const tab = pages.find(({ path }) => findRoute(path)?.tab)
  // The new token is stored first, because the app may restart before the account has loaded.
  if (userId) setLocalToken(token)
  let isSameUser = false
  let loaded: Promise<unknown> = Promise.resolve()

  await blockRestart(navigateAfter(async () => {
    const account = userId ? await findAccount(token) : undefined
    isSameUser = Boolean(account) && account!.user!.userId === userId
    endQuestions()
    loaded = isSameUser ? store.RenewLogin(token, account!) : store.StartLogin(token, account)
    loaded.catch(error => console.warn('登录后加载失败', error.code))
    setSignedInByLink(isByLink && !isSameUser)
    const place = isSameUser ? findCovered() : userId || isSigningIn() ? undefined : topPage()
    return place ?? (tab ? formatAddress(tab) : homeAddress)
  })).catch(() => {})
  const pagesToReopen = pages.filter(page => page !== tab && !pageStack.some(({ visit }) => visit === page.visit))
  if (pagesToReopen.length && (isSameUser || !userId)) void reopenPages(pagesToReopen).catch(() => {})
  return { loaded }
}

/** The next user must not see any data of the previous one. */
export async function closeAllPages() {
  setSignedInByLink(false)
  forgetWantedPages()
  endQuestions()
  // Without a network the login page may not load. The home page always does.
  await navigateAfter(async () => '/pagesSub/login/login').catch(() => relaunch(homeAddress)).catch(() => {})
}
