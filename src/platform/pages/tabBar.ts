import { shallowReactive } from 'vue'
import { tabBar } from '@/routes'

/** Red dots by tab index. */
export const tabBadges = shallowReactive(tabBar.map(() => false))

export function setTabBadge(index: number, on: boolean) {
  tabBadges[index] = on
}
