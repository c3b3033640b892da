/*
 * Keeps the menus and configuration of the home page, and remembers the last ones for each user
 * and community. A change of user or community brings back what was stored for them, and the
 * setters show a new value and pass it to `KEEP_HOME`.
 */
import { shallowRef, watch, type Ref } from 'vue'
import type { UserInfo } from '@/api/account'
import { completeHomePageConfig, homePageDefaultConfig } from '@/api/homePage'
import type { ServiceMenu } from '@/api/service'
import { getLastHome, storeLastHome, type LastHome } from '@/store/localSession'

export function createHome(userInfo: Ref<Partial<UserInfo>>, communityId: Ref<string>) {
  const homeMenus = shallowRef<ServiceMenu[]>([])
  const builtIn = completeHomePageConfig(homePageDefaultConfig)
  const homePageConfig = shallowRef(builtIn)
  const lastHome = shallowRef<Partial<LastHome>>({})

  // The watcher runs synchronously, so a setter called right after a change can't mix the old
  // community's home into the new one. If nothing is stored, the shown home stays until a setter
  // replaces it.
  watch([() => userInfo.value.userId, communityId], ([user, community]) => {
    lastHome.value = user && community ? getLastHome(user, community) : {}
    const { menus, config } = lastHome.value
    if (menus) homeMenus.value = menus
    if (config) homePageConfig.value = config
  }, { immediate: true, flush: 'sync' })

  function KEEP_HOME(part: Partial<LastHome>) {
    const { userId } = userInfo.value
    const home = { ...lastHome.value, ...part }
    if (!userId || !communityId.value || JSON.stringify(home) === JSON.stringify(lastHome.value)) return
    lastHome.value = home
    storeLastHome(userId, communityId.value, home)
  }

  function SET_homeMenus(menus: ServiceMenu[]) {
    homeMenus.value = menus
    KEEP_HOME({ menus })
  }

  function SET_HOME_PAGE_CONFIG(value: unknown) {
    homePageConfig.value = completeHomePageConfig(value)
    KEEP_HOME({ config: homePageConfig.value })
  }

  // Doesn't use the setters, because they could overwrite the stored home.
  function FORGET_HOME() {
    homeMenus.value = []
    homePageConfig.value = builtIn
  }

  return { homeMenus, homePageConfig, lastHome, KEEP_HOME, SET_homeMenus, SET_HOME_PAGE_CONFIG, FORGET_HOME }
}
