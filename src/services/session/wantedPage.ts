/** What opens when somebody comes or goes: over the home, the page for which they were asked to sign in. */
import { dismissDialogs } from '@/platform/dialogs'
import { endTurns, formatAddress, parseAddress, relaunch, reopen, topPage, type Page } from '@/platform/pages'
import { findRoute } from '@/routes'
import { store } from '@/store'
import { setSignedInByLink } from './signedInByLink'

const homeAddress = '/pages/home/home'
type Wanted = Pick<Page, 'path' | 'query'> & Partial<Pick<Page, 'visit'>>
let wanted: Wanted | undefined

/** A page that shows goes on later with all that was chosen on it. */
export const rememberWanted = (page: Wanted | undefined = topPage()) => void (wanted = page)
export const forgetWanted = () => void (wanted = undefined)

export const isSigningIn = () => /^pagesSub\/(login|tvr)\//.test(topPage()?.path ?? '')

/** With a token the user is signed in: an account that doesn't come now is asked for again by the pages that need it. */
export const startSession = (token: string) => void store.StartLogin(token).catch(() => {})

const isSameUser = (userId: string) => store.ensureAccount().then(() => store.userInfo.userId === userId, () => false)

/**
 * Where every sign-in and sign-out ends, whichever way it came. What one user had open, tabs with their orders and questions
 * among it, isn't shown to another: all of it is closed.
 */
export async function beginAnew(former?: string) {
  // A guest who has left the login page meanwhile goes on where they are.
  if (store.token && !former && !isSigningIn()) return
  setSignedInByLink(false)
  const page = store.token ? wanted : parseAddress('/pagesSub/login/login')
  forgetWanted()
  endTurns()
  dismissDialogs()
  const isFirst = page && (!store.token || findRoute(page.path)?.tab)
  // Without a network the login page may be missing; the home is always there.
  await relaunch(isFirst ? formatAddress(page) : homeAddress).catch(() => relaunch(homeAddress)).catch(() => {})
  const home = topPage()
  if (!page || isFirst || (former && !await isSameUser(former))) return
  if (topPage() === home) await reopen(page).catch(() => {})
}
