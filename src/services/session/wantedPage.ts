/** The page for which somebody was asked to sign in: it opens over the home once they have. */
import { dismissDialogs } from '@/platform/dialogs'
import { endTurns, formatAddress, push, relaunch, topPage } from '@/platform/pages'
import { findRoute } from '@/routes'
import { store } from '@/store'

let wanted = ''

export function rememberWanted(address = topPage() && formatAddress(topPage()!)) {
  wanted = address ?? ''
}

export const forgetWanted = () => rememberWanted('')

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
  const address = store.token ? wanted : '/pagesSub/login/login'
  forgetWanted()
  endTurns()
  dismissDialogs()
  const route = findRoute(address.replace(/^\/|\?.*$/g, ''))
  const isFirst = !store.token || route?.tab
  await relaunch(isFirst ? address : '/pages/home/home').catch(() => {})
  const home = topPage()
  if (!route || isFirst || (former && !await isSameUser(former))) return
  if (topPage() === home) await push(address).catch(() => {})
}
