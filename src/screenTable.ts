import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

/** All screens with their files, without the folders that begin with a capital letter, because these hold only parts of a screen. */
export const screens = import.meta.glob(['/src/features/*/pages/**/*.vue', '!/src/features/*/pages/**/[A-Z]*/**']) as Screens

/**
 * Parts of the home that use other features. If the home imported these parts directly, each change in those features would change the
 * home's file, and phones would have to load that file again.
 */
export const parts = {
  CardCoupon: () => import('@/features/serviceOrders/parts/CardCoupon.vue'),
  CommunityService: () => import('@/features/home/pages/HomePage/module/CommunityService.vue'),
  MallGoods: () => import('@/features/home/pages/HomePage/module/MallGoods.vue'),
}
