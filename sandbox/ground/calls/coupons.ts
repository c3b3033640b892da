import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /app/coupon/my/list': { query: { couponStatus: 'text', useScope: 'text', pageNum: 'number', pageSize: 'number' } },
  'GET /app/coupon/my/availableCount': {},
}
