import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

export const screens = import.meta.glob(['/src/features/*/pages/**/*.vue', '!/src/features/*/pages/**/[A-Z]*/**']) as Screens

/** If the home page imported these parts directly, phones would load its file again after each change in other features. */
export const parts = {
  CardCoupon: () => import('@/features/serviceOrders/parts/CardCoupon.vue'),
  CommunityService: () => import('@/features/home/pages/HomePage/module/CommunityService.vue'),
  MallGoods: () => import('@/features/home/pages/HomePage/module/MallGoods.vue'),
}
