import { useLoader } from '@/composables/useLoader'
import { store } from '@/store'

/** Loads the service menus once after each start of the app. Until they are loaded, pages show the menus from the last time. */
export function useMenus() {
  const areLoading = () => store.homeMenus.length && store.areMenusLoading()
  const loader = useLoader(async () => void (store.menuList.length || areLoading() || await store.RefreshUserInfo()))
  void loader.load()
  return loader
}
