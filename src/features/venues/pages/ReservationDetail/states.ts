/*
 * Gives a reservation's status its title, its tone, the next step for the user and whether
 * cancelling is possible.
 */
import { venueStates } from '@/features/venues/api/venue'

interface ReservationState {
  title: string
  tone: string
  next: '去支付' | '开门' | '完成'
  canCancel?: boolean
}

const ok = { tone: 'success', next: '开门', canCancel: true } as const
const failed = { tone: 'error', next: '完成' } as const
const normal = { tone: 'info', next: '完成' } as const

const states: Record<string, ReservationState> = {
  [venueStates.unpaid]: { title: '预约待支付', tone: 'warning', next: '去支付', canCancel: true },
  [venueStates.paid]: { title: '预约待使用', ...ok },
  [venueStates.inUse]: { title: '预约使用中', ...ok },
  [venueStates.cancelled]: { title: '预约已取消', ...failed },
  [venueStates.completed]: { title: '预约已完成', ...normal },
  [venueStates.refunded]: { title: '预约已退款', ...failed },
}

/**
 * An unknown status gets a neutral title and, as `canCancel` is unset, no way to cancel.
 */
export const stateOf = (status: string) => states[status] ?? { title: '预约结果', ...normal }
