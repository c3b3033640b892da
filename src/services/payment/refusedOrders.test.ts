import { expect, test } from 'vitest'
import { ApiError } from '@/api/request'
import { refusedOrders } from './refusedOrders'

const refuse = (msg: string) => Promise.reject(new ApiError({ code: 500, msg }))

test('an order is given up that was refused twice, also where the app begins anew for each try, unless it is paid or can be', async () => {
  for (const [reason, isGivenUp] of [['订单已关闭', true], ['账户余额不足', false], ['订单已支付', false]] as const) {
    for (let tries = 0; tries < 2; tries++) {
      expect(refusedOrders('wash').has(reason)).toBe(false)
      await expect(refusedOrders('wash').note(reason, refuse(reason))).rejects.toThrow(reason)
    }
    expect(refusedOrders('wash').has(reason)).toBe(isGivenUp)
  }
})
