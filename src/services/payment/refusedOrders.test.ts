/*
 * Feeds rejected payments to the list of refused orders and checks when an order counts as refused
 * for good. Each reason also serves as the order number, so the cases share one stored list
 * without affecting each other.
 */
import { expect, test } from 'vitest'
import { ApiError } from '@/api/failures'
import { refusedOrders } from './refusedOrders'

const refuse = (msg: string) => Promise.reject(new ApiError({ code: 500, msg }))

test('an order counts as refused for good after two refusals, but only if their reason says that it can\'t be paid any more', async () => {
  // The last two are near misses: 支付通道已关闭 names no order, and 订单支付超时 lacks the 已 that must precede
  // 超时.
  const reasons = [
    ['订单已关闭', true], ['预约支付已过期', true], ['套餐已调整，请重新报名', true],
    ['系统繁忙，请稍后再试', false], ['账户余额不足', false], ['订单已支付', false], ['支付通道已关闭', false], ['订单支付超时，请重试', false],
  ] as const
  for (const [reason, isForGood] of reasons) {
    for (let tries = 0; tries < 2; tries++) {
      // In the second round, this shows that a single refusal isn't enough.
      expect(refusedOrders('wash').has(reason)).toBe(false)
      await expect(refusedOrders('wash').recordResult(reason, refuse(reason))).rejects.toThrow(reason)
    }
    expect(refusedOrders('wash').has(reason)).toBe(isForGood)
  }
})
