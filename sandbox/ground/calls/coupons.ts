/*
 * Describes the paged list of a user's coupons, filtered by status and scope, and the count of the
 * available ones.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/coupon/my/list': {
    query: { ...pageFields, userId: 'id', couponStatus: 'text', useScope: 'text' },
    answer: `id userId couponName couponType couponTypeLabel discountRate minAmount useScope useScopeLabel sourceType expireTime
      couponStatus faceValue used`,
  },
  'GET /app/coupon/my/availableCount': { query: { userId: 'id' } },
}
