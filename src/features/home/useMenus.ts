/*
 * Gives a loader that refreshes the user info if the menu list is empty and no load of the menus
 * is under way.
 */
import { useLoader } from '@/composables/useLoader'
import { store } from '@/store'

export function useMenus() {
  const loader = useLoader(async () => {
    const areLoading = store.homeMenus.length && store.areMenusLoading()
    if (!store.menuList.length && !areLoading) await store.RefreshUserInfo()
  })
  return loader
}
