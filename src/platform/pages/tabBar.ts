import { shallowReactive } from 'vue'

/** Red dots by tab index. */
export const tabBadges = shallowReactive<boolean[]>([])

export function setTabBadge(index: number, on: boolean) {
  tabBadges[index] = on
}
