import { statusTable } from '@/utils/statusTable'

/** How the booking of a rented venue stands. Reservations of other venues use the same digits for other states. */
export const rentStatus = statusTable({
  0: ['待支付', 'primary'], 1: ['预约中', 'primary'], 2: ['已使用', 'success'], 3: ['已退款', 'primary'], 4: ['已取消', 'text-muted'],
  5: ['已完成', 'success'], 6: ['使用中', 'primary'],
}, ['', 'text-muted'])
