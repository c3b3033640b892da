import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

/** All screens with their files. A folder whose name begins with a capital letter is left out, since it only holds parts of a screen. */
export const screens = import.meta.glob(['/src/features/*/pages/**/*.vue', '!/src/features/*/pages/**/[A-Z]*/**']) as Screens

/**
 * Parts of the home that use other features. The home doesn't import them directly. Otherwise each change in those features would also
 * change the home's file, and phones would have to load it again.
 */
export const parts = {
  CardCoupon: () => import('@/features/serviceOrders/parts/CardCoupon.vue'),
  CommunityService: () => import('@/features/home/pages/HomePage/module/CommunityService.vue'),
  MallGoods: () => import('@/features/home/pages/HomePage/module/MallGoods.vue'),
}
