/*
 * Holds reactive badge flags by tab index; an unset index reads undefined.
 */
import { shallowReactive } from 'vue'

export const tabBadges = shallowReactive<boolean[]>([])

export function setTabBadge(index: number, on: boolean) {
  tabBadges[index] = on
}
