import { useLoader } from '@/composables/useLoader'
import { store } from '@/store'

/** Loads the service menus, unless the app has loaded them since its start. The page first shows the stored menus. */
export function useMenus() {
  const loader = useLoader(async () => {
    const areLoading = store.homeMenus.length && store.areMenusLoading()
    if (!store.menuList.length && !areLoading) await store.RefreshUserInfo()
  })
  void loader.load()
  return loader
}
