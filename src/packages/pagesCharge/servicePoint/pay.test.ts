/*
 * Runs the service point's payment form against the sandbox when a coupon covers the whole sum and
 * the answer to the payment is lost. The sandbox's pay route is replaced by one that makes the
 * order and then answers 504, so the page can reach its success text only by finding that order.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { chargeOrdersOf } from '../../../../sandbox/families/chargeOrders'
import { couponsOf } from '../../../../sandbox/families/coupons'
import { balanceOf } from '../../../../sandbox/families/wallet'
import { Body } from '../../../../sandbox/http'
import { openApp, page, signIn, tap, type } from '../../../../test/app'
import { sandbox } from '../../../../test/sandbox'

const { world, get } = sandbox
const form = '/pagesCharge/servicePoint/pay?servicePointId=1'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a coupon pays for all, and the answer is lost: the order is found, and nothing is paid for it', async () => {
  // The face value of 30, with no minimum, covers the 18 entered below, so 0 is left to pay.
  couponsOf(world).push({
    id: '573', userId: '1', couponName: '食堂体验券', couponType: 'amount', faceValue: 30, minAmount: 0, useScope: '7', expireTime: '2099-01-01 00:00:00',
  } as ReturnType<typeof couponsOf>[number])
  // Taken before the form opens: the last line expects the same balance and exactly one order
  // more.
  const [balance, orders] = [balanceOf(world, '1'), chargeOrdersOf(world).length]
  get('/app/biz/charge/order/pay', () => {
    chargeOrdersOf(world).unshift({ ...chargeOrdersOf(world)[0], userId: '1', orderCode: 'XC9', orderMoney: 18, realMoney: 0, remark: '', payStatus: '3' })
    return new Body({ toJSON: () => ({ status: 504 }) })
  })
  await openApp(form)
  await type('0.00', '18')
  await tap('不使用优惠券')
  await tap('食堂体验券')
  await tap('立即支付')
  // The digit keys start out disabled, and a click before that changes would be lost.
  await waitFor(() => expect(page().getByRole('button', { name: '1' }).getAttribute('aria-disabled')).toBe('false'))
  for (const digit of '135790') fireEvent.click(page().getByRole('button', { name: digit }))
  await waitFor(() => page().getByText('支付成功'))
  page().getByText('XC9')
  expect([balanceOf(world, '1'), chargeOrdersOf(world).length]).toEqual([balance, orders + 1])
})
