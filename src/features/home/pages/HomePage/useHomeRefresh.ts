import { onMounted, onScopeDispose, watch } from 'vue'
import { onAppEvent } from '@/platform/appEvents'
import { network } from '@/platform/network'
import { onPageShow } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { isSignedIn } from '@/store/isSignedIn'

export interface TabsRefresh {
  resetToDefaultTab?: boolean
}

interface RefreshOptions extends TabsRefresh {
  runSignInReminder?: boolean
  runPaymentPasswordReminder?: boolean
  clearSearchHistory?: boolean
}

interface HomeParts {
  loadMessages: () => void
  remindSignIn: () => void
  remindPaymentPassword: () => void
  refreshTabs: (options: TabsRefresh) => void
}

/**
 * Loads the home anew: configuration and menus together, the tabs after them. Of overlapping runs only the latest one
 * goes on to the reminders and the tabs; what the others loaded still lands in the store.
 */
export function useHomeRefresh({ loadMessages, remindSignIn, remindPaymentPassword, refreshTabs }: HomeParts) {
  let latest = 0
  let isIncomplete = false

  /** After a start or a sign-in without network, the user is still to come. */
  function completeAccount() {
    if (store.token) store.ensureAccount().catch(error => console.warn('获取用户信息失败', error.code))
  }

  /** The home is somebody's in a community. Right after a sign-in both are still to come. */
  const ownerOf = () => `${store.userInfo.userId ?? ''}:${store.communityId}`
  let owner = ownerOf()
  let isWaiting = false
  async function waitForAccount() {
    isWaiting = true
    await store.ensureAccount().catch(() => {})
    isWaiting = false
  }

  async function refresh(options: RefreshOptions = {}) {
    const run = ++latest
    /** A home just made: its messages come as it shows, and its tabs load by themselves. */
    const isFirst = run === 1
    completeAccount()
    if (store.isAccountLoading() && !store.communityId) await waitForAccount()
    owner = ownerOf()
    if (!isFirst) loadMessages()
    const parts = await Promise.allSettled([
      store.getHomePageConfig(),
      isSignedIn() && store.GetMenuList(),
    ])
    if (run !== latest) return
    isIncomplete = parts.some(({ status }) => status === 'rejected')
    if (isSignedIn() && options.clearSearchHistory) store.SET_SEARCH_HISTORY_LIST([])
    if (options.runSignInReminder) remindSignIn()
    if (options.runPaymentPasswordReminder) remindPaymentPassword()
    if (isFirst) return
    await wait(50)
    if (run === latest) refreshTabs({ resetToDefaultTab: options.resetToDefaultTab })
  }

  onMounted(() => refresh({ runSignInReminder: true, runPaymentPasswordReminder: true }))
  onAppEvent('onShowEmit', () => refresh())
  onAppEvent('onRefreshHomeData', () => refresh({ runPaymentPasswordReminder: true }))
  /** The phone itself may never have been without a network: what the latest run didn't get comes as on other pages. */
  function complete() {
    completeAccount()
    if (isIncomplete) void refresh()
  }
  onPageShow(complete)
  onScopeDispose(network.on('return', complete))
  /** One of the two may stay when the other changes. */
  watch(ownerOf, (current) => {
    if (current === ':' || current === owner || isWaiting) return
    void refresh({ clearSearchHistory: true, runSignInReminder: true, resetToDefaultTab: true })
  })
}
