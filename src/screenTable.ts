/*
 * Tells how to load the features' screens and a few shared parts, each only when its function is
 * called.
 */
import type { Component } from 'vue'

export type Screens = Record<string, (() => Promise<{ default: Component }>) | undefined>

/**
 * Files in folders with a capital first letter, such as `HomePage/module`, are left out.
 */
export const screens = import.meta.glob(['/src/features/*/pages/**/*.vue', '!/src/features/*/pages/**/[A-Z]*/**']) as Screens

export const parts = {
  CardCoupon: () => import('@/features/serviceOrders/parts/CardCoupon.vue'),
  CommunityService: () => import('@/features/home/pages/HomePage/module/CommunityService.vue'),
  MallGoods: () => import('@/features/home/pages/HomePage/module/MallGoods.vue'),
}
