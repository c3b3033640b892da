/*
 * Reloads the home data when the phone goes from offline to online, then emits `onShowEmit` so
 * that `useHomeRefresh` refreshes too.
 */
import { dictUtil } from '@/api/dictUtil'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { appEvents } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import { isConnected, onNetworkChange } from '@/platform/network'
import { store } from '@/store'
import { isSignedIn } from '@/store/isSignedIn'

export function useNetworkReturn() {
  let wasOffline = !isConnected()
  let reloading = false
  const isOnTop = useIsOnTop()
  let lastReloadAt = -Infinity

  async function reload() {
    // `-Infinity` lets the first reload through. Later ones are dropped during a reload or within
    // 1500 ms of the last start.
    if (reloading || performance.now() - lastReloadAt < 1500) return
    reloading = true
    lastReloadAt = performance.now()
    // Failures are swallowed so that the steps below still run and `reloading` is reset.
    if (store.token && !store.communityId) await store.GetUserHouseInfo().catch(() => {})
    await store.getHomePageConfig().catch(() => {})
    if (isSignedIn()) await Promise.allSettled([store.GetMenuList(), dictUtil.getBadgeTypeDict()])
    appEvents.emit('onShowEmit')
    if (isOnTop()) toast('网络已恢复，首页已刷新')
    reloading = false
  }

  onNetworkChange((connected) => {
    const isBack = connected && wasOffline
    wasOffline = !connected
    if (isBack) void reload()
  })
}
