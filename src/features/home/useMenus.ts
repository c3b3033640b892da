import { useLoader } from '@/composables/useLoader'
import { store } from '@/store'

/**
 * Loads the service menus for a page, unless the app has loaded them since its start. Until they are loaded, the page shows the menus from
 * the last time.
 */
export function useMenus() {
  const loader = useLoader(async () => {
    const areLoading = store.homeMenus.length && store.areMenusLoading()
    if (!store.menuList.length && !areLoading) await store.RefreshUserInfo()
  })
  void loader.load()
  return loader
}
