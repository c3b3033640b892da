/*
 * Maps a reservation's status to the title, icon, colour and main button of its result page. An
 * unknown status gets a neutral look with a general title and no cancelling.
 */
import type { Component } from 'vue'
import Check from '~icons/ph/check-bold'
import Dot from '~icons/ph/dot-outline-fill'
import Exclamation from '~icons/ph/exclamation-mark-bold'
import Cross from '~icons/ph/x-bold'

interface ReservationState {
  title: string
  icon: Component
  color: string
  /** What the main button does. */
  next: '去支付' | '开门' | '完成'
  canCancel?: boolean
}

/**
 * These three looks carry everything but the title, which each state adds. Of them only this one
 * allows cancelling.
 */
const ok = { icon: Check, color: '#00a870', next: '开门', canCancel: true } as const
const failed = { icon: Cross, color: '#ff4d4f', next: '完成' } as const
const normal = { icon: Dot, color: '#1677ff', next: '完成' } as const

const states: Record<string, ReservationState> = {
  1: { title: '预约待支付', icon: Exclamation, color: '#fa8c16', next: '去支付', canCancel: true },
  2: { title: '预约待使用', ...ok },
  3: { title: '预约使用中', ...ok },
  4: { title: '预约已取消', ...failed },
  5: { title: '预约已完成', ...normal },
  6: { title: '预约已退款', ...failed },
}

/** How a reservation with this status shows. */
export const stateOf = (status: string) => states[status] ?? { title: '预约结果', ...normal }
