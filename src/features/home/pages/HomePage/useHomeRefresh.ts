import { nextTick, onMounted, onScopeDispose, watch } from 'vue'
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
  runCheckInReminder?: boolean
  runPaymentPasswordReminder?: boolean
  clearSearchHistory?: boolean
}

interface HomeParts {
  loadMessages: () => void
  remindCheckIn: () => void
  remindPaymentPassword: () => void
  refreshTabs: (options: TabsRefresh) => void
}

export function useHomeRefresh({ loadMessages, remindCheckIn, remindPaymentPassword, refreshTabs }: HomeParts) {
  let latest = 0
  let failedLoads: (() => Promise<unknown>)[] = []

  /** The account is missing if the phone was offline when the app started. */
  function loadMissingAccount() {
    if (store.token) store.ensureAccount().catch(error => console.warn('获取用户信息失败', error.code))
  }

  const currentIds = () => `${store.userInfo.userId ?? ''}:${store.communityId}`
  let loadedIds = currentIds()
  /** While `refresh` waits for the account, new ids don't start a second run: the waiting run uses them. */
  let isWaiting = false
  async function waitForAccount() {
    isWaiting = true
    await store.ensureAccount().catch(() => {})
    isWaiting = false
  }

  async function load(loads: typeof failedLoads, run: number) {
    const answers = await Promise.allSettled(loads.map(loadPart => loadPart()))
    if (run === latest) failedLoads = loads.filter((_load, index) => answers[index].status === 'rejected')
  }

  async function refresh(options: RefreshOptions = {}) {
    const run = ++latest
    /** In the first run the messages and the tabs load by themselves, so `refresh` doesn't load them. */
    const isFirst = run === 1
    loadMissingAccount()
    if (store.isAccountLoading() && !store.communityId) await waitForAccount()
    loadedIds = currentIds()
    if (!isFirst) loadMessages()
    await load([store.getHomePageConfig, async () => isSignedIn() && store.GetMenuList()], run)
    if (run !== latest) return
    if (isSignedIn() && options.clearSearchHistory) store.SET_SEARCH_HISTORY_LIST([])
    if (options.runCheckInReminder) remindCheckIn()
    if (options.runPaymentPasswordReminder) remindPaymentPassword()
    if (isFirst) return
    await wait(50)
    if (run === latest) refreshTabs({ resetToDefaultTab: options.resetToDefaultTab })
  }

  onMounted(() => refresh({ runCheckInReminder: true, runPaymentPasswordReminder: true }))
  onAppEvent('onShowEmit', () => refresh())
  onAppEvent('onRefreshHomeData', () => refresh({ runPaymentPasswordReminder: true }))
  function loadMissing() {
    loadMissingAccount()
    if (failedLoads.length) void refresh()
  }
  onPageShow(loadMissing)
  function loadFailedAgain() {
    loadMissingAccount()
    void load(failedLoads, latest)
  }
  // The messages and the tabs load again by themselves. The session may have expired during an outage. Calls that run quietly don't ask the
  // user to sign in, so `loadMissing` runs only after the event.
  onScopeDispose(network.on('return', wasOutage => wasOutage ? void nextTick(loadMissing) : loadFailedAgain()))
  watch(currentIds, (ids) => {
    if (ids === ':' || ids === loadedIds || isWaiting) return
    void refresh({ clearSearchHistory: true, runCheckInReminder: true, resetToDefaultTab: true })
  })
}
