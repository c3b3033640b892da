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
  1: { title: '预约待支付', tone: 'warning', next: '去支付', canCancel: true },
  2: { title: '预约待使用', ...ok },
  3: { title: '预约使用中', ...ok },
  4: { title: '预约已取消', ...failed },
  5: { title: '预约已完成', ...normal },
  6: { title: '预约已退款', ...failed },
}

export const stateOf = (status: string) => states[status] ?? { title: '预约结果', ...normal }
