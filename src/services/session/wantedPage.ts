/** What opens when somebody comes or goes: the pages that they had open when they were asked to sign in, else the home. */
import { dismissDialogs } from '@/platform/dialogs'
import { endTurns, findRoute, formatAddress, pageStack, relaunch, reopen, topPage } from '@/platform/pages'
import { store } from '@/store'
import { setSignedInByLink } from './signedInByLink'

const homeAddress = '/pages/home/home'
type Place = Parameters<typeof reopen>[0][number]
let wanted: Place[] = []

export const isSigningIn = (page = topPage()) => /^pagesSub\/(login|tvr)\//.test(page?.path ?? '')

/** Where the user is, with the page on top that they were about to open, if any. */
export function rememberWanted(page?: Place) {
  wanted = [...pageStack.filter(open => !isSigningIn(open)), ...page ? [page] : []]
}
export const forgetWanted = () => void (wanted = [])

/** With a token the user is signed in: an account that doesn't come now is asked for again by the pages that need it. */
export const startSession = (token: string) => void store.StartLogin(token).catch(() => {})

/** Waits for the account of whoever has signed in. */
export const isSameUser = (userId: string) => store.ensureAccount().then(() => store.userInfo.userId === userId, () => false)

/**
 * Where every sign-in and sign-out ends, whichever way it came. What one user had open, tabs with their orders and questions
 * among it, isn't shown to another: all of it is closed.
 */
export async function beginAnew(former?: string) {
  // A guest who has left the login page meanwhile goes on where they are.
  if (store.token && !former && !isSigningIn()) return
  setSignedInByLink(false)
  const pages = wanted
  forgetWanted()
  endTurns()
  dismissDialogs()
  const tab = pages.find(({ path }) => findRoute(path)?.tab)
  const first = !store.token ? '/pagesSub/login/login' : tab ? formatAddress(tab) : homeAddress
  // Without a network the login page may be missing; the home is always there.
  await relaunch(first).catch(() => relaunch(homeAddress)).catch(() => {})
  const shown = topPage()
  const others = pages.filter(page => page !== tab)
  if (!store.token || !others.length || (former && !await isSameUser(former))) return
  if (topPage() === shown) await reopen(others).catch(() => {})
}
