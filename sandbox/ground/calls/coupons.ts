import type { Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/coupon/my/list': {
    query: { userId: 'id', couponStatus: 'text', useScope: 'text', pageNum: 'number', pageSize: 'number' },
    answer: `id userId couponName couponType couponTypeLabel discountRate minAmount useScope useScopeLabel sourceType expireTime
      couponStatus faceValue used`,
  },
  'GET /app/coupon/my/availableCount': { query: { userId: 'id' } },
}
