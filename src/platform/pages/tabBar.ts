import { shallowReactive } from 'vue'

/** Tells for each tab whether it has a red dot. */
export const tabBadges = shallowReactive<boolean[]>([])

export function setTabBadge(index: number, on: boolean) {
  tabBadges[index] = on
}
