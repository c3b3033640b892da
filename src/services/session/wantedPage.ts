/** The page for which somebody was asked to sign in: it opens over the home once they have. */
import { onScopeDispose } from 'vue'
import { formatAddress, push, switchTab, topPage } from '@/platform/pages'
import { findRoute } from '@/routes'
import { store } from '@/store'

let wanted = ''
/** Whose session had expired there, if anybody's. */
let owner: unknown

export function rememberWanted(address = topPage() && formatAddress(topPage()!)) {
  wanted = address ?? ''
  owner = store.userInfo.userId
}

export const forgetWanted = () => rememberWanted('')

/** What one user had open isn't opened for another. */
async function isForThisUser(userId: unknown) {
  if (!userId) return true
  await store.ensureAccount().catch(() => {})
  return String(store.userInfo.userId) === String(userId)
}

async function enterApp() {
  const address = wanted
  const isMine = await isForThisUser(owner)
  forgetWanted()
  const route = isMine ? findRoute(address.replace(/^\/|\?.*$/g, '')) : undefined
  await switchTab(route?.tab ? address : '/pages/home/home')
  if (route && !route.tab) await push(address).catch(() => {})
}

/** Where every sign-in ends, unless the user has left its page meanwhile. */
export function useEnterApp() {
  let left = false
  onScopeDispose(() => (left = true))
  return async () => {
    if (!left) await enterApp()
  }
}
