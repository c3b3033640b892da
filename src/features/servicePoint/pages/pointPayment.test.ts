/*
 * Plays a user who pays at a service point while answers get lost, come late or contradict what
 * the user sees. Each test fills in the form, confirms a payment and then compares orders, trades
 * or balances in the sandbox, since these show whether the user paid twice. Trips to payment apps
 * are simulated with the app's `hide` and `show` events. The user signs in once, and the world is
 * shared, so most numbers are relative to the start of a test.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { appLinks } from '@/platform/appLinks'
import { lifecycle } from '@/platform/lifecycle'
import { back } from '@/platform/pages'
import { wechat, type Wechat } from '@/platform/wechat'
import { balanceOf } from '~/sandbox/features/payment/wallet'
import { chargeOrdersOf } from '~/sandbox/features/servicePoint/chargeOrders'
import { couponsOf } from '~/sandbox/ground/coupons'
import { endTrade, providerOf, tradesOf } from '~/sandbox/ground/payments'
import { FullAnswer } from '~/sandbox/http'
import { confirmPayment, dialogs, enterPayPassword, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, sandbox } from '~/test/sandbox'

const { world, get } = sandbox
const form = '/pagesCharge/servicePoint/pay?servicePointId=1'

beforeAll(async () => {
  await openApp()
  await signIn()
})

const paidOrders = () => chargeOrdersOf(world).filter(({ userId, payStatus }) => userId === '1' && payStatus === '3')

/**
 * Plays a trip to another app. `happens` runs while this app is hidden, and without it the user
 * comes back without having paid.
 */
const visit = (happens = () => {}) => async () => {
  lifecycle.emit('hide')
  happens()
  lifecycle.emit('show')
}
const payInWechat = (then: () => unknown = () => {}) => wechat.replace({
  installed: async () => true,
  launchMiniProgram: visit(() => {
    // The last key belongs to the newest trade, which is the one that the user has just started.
    // `then` runs after it has ended but before the app shows again.
    endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
    then()
  }),
} as unknown as Wechat)

test('if the user goes back before the answer to their payment arrives, the app finds the payment, and they pay only once', async () => {
  const [balance, orders] = [Number(balanceOf(world, '1')), paidOrders().length]
  await openApp(form)
  await type('0.00', '18')
  await waitFor(() => expect(page().getByRole('button', { name: '立即支付' })).toHaveProperty('disabled', false))
  await tap('立即支付')
  await tap('余额支付')
  // Only the answer is held back. The server still handles the payment, as the balance shows
  // below.
  const releasePayment = delayAnswers('/charge/order/pay')
  await confirmPayment('18.00')
  await enterPayPassword()
  await waitFor(() => expect(Number(balanceOf(world, '1'))).toBe(balance - 18))
  // While this answer is held back too, the form must say that it is looking for the payment, not
  // that it was cancelled.
  const releaseOrders = delayAnswers('/charge/order/myPage')
  await back()
  await page().findByText('正在查询上一笔 ¥18.00 的支付结果，请稍候')
  expect(dialogs().queryByText('已取消支付')).toBeNull()
  releaseOrders()
  await awaitPage('pagesSub/pay/paymentResult')
  page().getByText('支付成功')
  // The late answer arrives when the result is already on screen, and must not lead to another
  // order.
  releasePayment()
  expect([Number(balanceOf(world, '1')), paidOrders().length]).toEqual([balance - 18, orders + 1])
})

test('if the answer to an order gets lost, or the user chooses another way to pay, the coupon counts for the next order too', async () => {
  const coupon = couponsOf(world).find(({ couponName }) => couponName === '邻里食堂立减券')!
  const orders = chargeOrdersOf(world).length
  // The link to Alipay returns without a payment, while the visit to WeChat pays.
  appLinks.replace({ open: visit() })
  payInWechat()
  await openApp(form)
  await type('0.00', '26')
  await tap('不使用优惠券')
  await tap(coupon.couponName!)
  await tap('立即支付')
  await tap('支付宝支付')
  loseAnswers('/charge/order/pay', 1)
  // The coupon takes 5 yuan off the 26. The order is stored although its answer gets lost, so the
  // coupon is already tied to it.
  await confirmPayment('21.00')
  await tap('重新支付')
  loseAnswers('/charge/order/myPage', 1) // So the app can't find the lost order yet, which still has the coupon.
  await confirmPayment('21.00')
  await tap('重新支付')
  await confirmPayment('21.00')
  // Three confirmations have led to only two trades, because one attempt stopped when the lost
  // order couldn't be looked up.
  await waitFor(() => expect(tradesOf(world).size).toBe(2))
  await page().findByText(/已支付的请稍候/)
  await tap('微信支付')
  await confirmPayment('21.00')
  await awaitPage('pagesSub/pay/paymentResult')
  // New orders are at the front of the list, so this leaves out those from before the test.
  const newOrders = chargeOrdersOf(world).slice(0, chargeOrdersOf(world).length - orders)
  // The order paid with WeChat is the newest. The two older ones from Alipay stay unpaid, though
  // all three name the same coupon.
  expect(newOrders.map(({ payStatus }) => payStatus)).toEqual(['3', '2', '2'])
  expect(newOrders.every(({ userCouponId }) => userCouponId === coupon.id)).toBe(true)
  expect(coupon.used).toBe(true)
})

test('if the order still counts as unpaid for some seconds after the payment, a second tap doesn\'t pay again', async () => {
  const trades = tradesOf(world).size
  // The provider tells the server about a payment four seconds late, so the order looks unpaid
  // when the user returns.
  providerOf(world).reportDelay = 4000
  payInWechat()
  await openApp(form)
  await type('0.00', '17')
  await tap('立即支付')
  await tap('微信支付')
  await confirmPayment('17.00')
  await page().findByText(/已支付的请稍候/)
  // The second confirmation comes within the delay. It must find the first payment, so the number
  // of trades grows by one, not two.
  await confirmPayment('17.00')
  await awaitPage('pagesSub/pay/paymentResult')
  page().getByText('支付成功')
  expect(tradesOf(world).size).toBe(trades + 1)
  // The provider is shared with the tests below, which expect payments to be reported at once.
  providerOf(world).reportDelay = 0
})

test('an order that was partly refunded before the user is back in the app counts as paid, and they can\'t pay it again', async () => {
  // The refund happens before the app shows again, so the app never sees the order with the plain
  // paid status '3'.
  payInWechat(() => Object.assign(chargeOrdersOf(world)[0], { payStatus: '4', refundMoney: 6 }))
  await openApp(form)
  await type('0.00', '26')
  await tap('立即支付')
  await tap('微信支付')
  await confirmPayment('26.00')
  await awaitPage('pagesCharge/servicePoint/pay')
  await dialogs().findByText(/^订单支付后有退款/)
})

test('if a coupon covers the whole price and the answer gets lost, the app finds the order, and the user pays nothing', async () => {
  // The face value of 30 exceeds the price of 18 and there is no minimum, so nothing is left to
  // pay.
  couponsOf(world).push({
    id: '573', userId: '1', couponName: '食堂体验券', couponType: 'amount', faceValue: 30, minAmount: 0, useScope: '7',
    expireTime: '2099-01-01 00:00:00',
  } as ReturnType<typeof couponsOf>[number])
  const [balance, orders] = [balanceOf(world, '1'), chargeOrdersOf(world).length]
  // The handler stores a paid order and then answers with a 504 in the body, so the app has to
  // find the order by itself. The fields that don't matter are copied from the newest order.
  get('/app/biz/charge/order/pay', () => {
    chargeOrdersOf(world).unshift({
      ...chargeOrdersOf(world)[0], userId: '1', orderCode: 'XC9', orderMoney: 18, realMoney: 0, remark: '', payStatus: '3',
    })
    return new FullAnswer({ toJSON: () => ({ status: 504 }) })
  })
  await openApp(form)
  await type('0.00', '18')
  await tap('不使用优惠券')
  await tap('食堂体验券')
  await tap('立即支付')
  // The keypad starts disabled, and digits tapped too early would not count.
  await waitFor(() => expect(page().getByRole('button', { name: '1' }).getAttribute('aria-disabled')).toBe('false'))
  for (const digit of '135790') fireEvent.click(page().getByRole('button', { name: digit }))
  await waitFor(() => page().getByText('支付成功'))
  // This number exists only in the handler's order, so the result page must show the order that
  // was looked up.
  page().getByText('XC9')
  expect([balanceOf(world, '1'), chargeOrdersOf(world).length]).toEqual([balance, orders + 1])
})
