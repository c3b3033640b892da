import { useLoader } from '@/composables/useLoader'
import { store } from '@/store'

/** Loads the menus where nobody has since the app started: until then those of the last visit show. */
export function useMenus() {
  const areComing = () => store.homeMenus.length && store.areMenusLoading()
  const loader = useLoader(async () => void (store.menuList.length || areComing() || await store.RefreshUserInfo()))
  void loader.load()
  return loader
}
