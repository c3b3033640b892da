/** The page for which somebody was asked to sign in: it opens over the home once they have. */
import { onScopeDispose } from 'vue'
import type { ApiError } from '@/api/request'
import { formatAddress, push, relaunch, switchTab, topPage } from '@/platform/pages'
import { findRoute } from '@/routes'
import { store } from '@/store'

const home = '/pages/home/home'
let wanted = ''

export function rememberWanted(address = topPage() && formatAddress(topPage()!)) {
  wanted = address ?? ''
}

export const forgetWanted = () => rememberWanted('')

/** With a token the user is signed in: an account that doesn't come now is asked for again by the pages that need it. */
export const startSession = (token: string) => store.StartLogin(token).catch((error: ApiError) => {
  if (error.code !== 'REQUEST_FAIL') throw error
})

const isSameUser = (userId: string) => store.ensureAccount().then(() => store.userInfo.userId === userId, () => false)

async function enterApp(former?: string) {
  const address = wanted
  forgetWanted()
  // What one user had open, tabs with their orders among it, isn't shown to another.
  if (former && !await isSameUser(former)) return relaunch(home)
  const route = findRoute(address.replace(/^\/|\?.*$/g, ''))
  await switchTab(route?.tab ? address : home)
  if (route && !route.tab) await push(address).catch(() => {})
}

/** Where every sign-in ends, unless the user has left its page meanwhile. */
export function useEnterApp() {
  /** Whose session had expired, if anybody's. */
  const former = store.userInfo.userId
  let left = false
  onScopeDispose(() => (left = true))
  return async () => {
    if (!left) await enterApp(former)
  }
}
