import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

/** A folder with a capital holds the parts of the screen beside it. */
export const screens = import.meta.glob(['/src/features/*/pages/**/*.vue', '!/src/features/*/pages/**/[A-Z]*/**']) as Screens

/** Parts of the home that use other features. If the home imported them, each change there would change the home's file too. */
export const parts = {
  CardCoupon: () => import('@/features/serviceOrders/parts/CardCoupon.vue'),
  CommunityService: () => import('@/features/home/pages/HomePage/module/CommunityService.vue'),
  MallGoods: () => import('@/features/home/pages/HomePage/module/MallGoods.vue'),
}
