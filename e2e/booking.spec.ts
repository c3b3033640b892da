/*
 * Follows bookings from the service to the payment, and one of them on to its refund. The pages
 * show what the user gets, and `serviceOrdersOf` shows which orders the sandbox has stored, which
 * reveals doubled or forgotten ones. Choices made on the booking page are the shared state: they
 * have to survive a reload, a step back and an abandoned payment. Orders are listed with the
 * newest first, and the checks rely on that.
 */
import { nextStep, serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('from a first visit to a refund: sign in, find a service, book and pay it, see the order, cancel it', async ({ page, sandbox }) => {
  await page.goto('/')
  const top = topPage(page)
  await top.getByRole('button', { name: '马上登录' }).click()
  await top.getByPlaceholder('请输入手机号').fill('13800000001')
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  await top.getByLabel('验证码').fill('1234')
  await top.getByRole('button', { name: '立即签到' }).click()
  await top.locator('.van-popup__close-icon').click()

  await top.getByText('家政保洁').first().click()
  await top.getByRole('dialog').getByText('日常保洁').click()
  await expect(top).toHaveAttribute('data-page', /service-list$/) // the home page shows this service too, so the test waits for the list
  await top.getByRole('heading', { name: '日常保洁', level: 3 }).click()
  await top.getByRole('radio', { name: '3小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()

  const place = top.getByRole('button', { name: /江畔云庭 西兴街道/ })
  await place.click()
  const entry = top.locator('li').filter({ hasText: '云帆大厦' })
  // The sheet must be open before the step back, or that step would leave the booking page.
  await entry.waitFor()
  await page.goBack() // closes the sheet, not the page
  await expect(entry).toBeHidden()
  await place.click()
  await entry.click()
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: '13:00-14:00' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByText('不使用优惠券').click()
  await top.getByRole('radio', { name: '家政保洁满减券' }).click()
  // The price with the coupon has to be there before the reload, so that the same amount
  // afterwards proves that the choices were kept.
  await top.getByRole('button', { name: '去支付 ¥108.00' }).waitFor()
  await page.reload() // the user's choices and the price are still there afterwards
  // A hasty double tap, which must not book twice. The count of orders at 108 below has to be
  // exactly 1.
  await top.getByRole('button', { name: '去支付 ¥108.00' }).dblclick()

  await top.getByRole('button', { name: '确认支付 ¥108.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top.getByText('支付成功')).toBeVisible()
  await top.getByRole('button', { name: '返回首页' }).click()
  await page.getByRole('button', { name: '开启' }).click()
  // `exact` keeps longer names that contain 允许 from matching.
  await page.getByRole('button', { name: '允许', exact: true }).click()
  await page.getByText('订单', { exact: true }).click()
  const card = top.locator('article').first()
  await expect(card).toContainText('云帆大厦')
  await expect(card).toContainText('待服务')
  await expect(card).toContainText('108.00')
  expect(serviceOrdersOf(sandbox.world).filter(({ realMoney }) => realMoney === 108)).toHaveLength(1)

  await card.click()
  await top.getByRole('button', { name: '申请退款' }).click()
  await top.getByPlaceholder('请选择退款原因').click()
  // Takes whichever reason comes first, as the test doesn't depend on it.
  await page.getByRole('dialog').getByRole('button').first().click()
  await top.getByRole('button', { name: '提交' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('heading', { name: '退款中' })).toBeVisible()
  await expect(top.getByRole('strong').filter({ hasText: '¥108' })).toBeVisible()
  // Nothing on the page triggers this step: the sandbox moves the newest order on, and the list
  // must show the new state after the step back.
  nextStep(sandbox.world, serviceOrdersOf(sandbox.world)[0].id) // the refund arrives
  await page.goBack()
  await expect(card).toContainText('已退款')
})

test('a user gives up the payment and changes the hour and the duration; the address and the coupon stay chosen', async ({
  page, sandbox,
}) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
  const top = topPage(page)
  // Called again after the first two payments were given up, to book another duration of the same
  // service from its page.
  const openBooking = async (duration: string) => {
    await top.getByRole('radio', { name: duration }).click()
    await top.getByRole('button', { name: '立即预约' }).click()
  }
  // Expects the sheet with the hours to be open already, because the button that opens it changes
  // its name once an hour is chosen.
  const chooseHour = async (hour: string) => {
    await top.getByRole('tab', { name: '后天' }).click()
    await top.getByRole('button', { name: hour }).click()
    await top.getByRole('button', { name: '确定' }).click()
  }
  await openBooking('3小时')
  await top.getByRole('button', { name: /江畔云庭 西兴街道/ }).click()
  await top.locator('li').filter({ hasText: '云帆大厦' }).click()
  await top.getByText('请选择上门时间').click()
  await chooseHour('13:00-14:00')
  await top.getByText('不使用优惠券').click()
  await top.getByRole('radio', { name: '全场服务九折券' }).click()
  // 九折 means that 90% is paid: 115.20 is 0.9 × 128.00, and the 151.20 for four hours below is 0.9
  // × 168.00.
  await top.getByRole('button', { name: '去支付 ¥115.20' }).click()
  await top.getByRole('button', { name: '确认支付 ¥115.20' }).click()
  // The order exists by now and stays unpaid. The step back then returns to the booking page with
  // its choices.
  await page.getByRole('button', { name: '取消付款' }).click()
  await expect(top.getByText(/未支付的可重新支付/)).toBeVisible()
  await page.goBack()

  await top.getByRole('button', { name: /13:00-14:00/ }).click()
  await chooseHour('15:00-16:00')
  await top.getByRole('button', { name: '去支付 ¥115.20' }).click()
  // Waits for the payment page, so that the second order has been created before the user leaves
  // it unpaid.
  await expect(top.getByRole('button', { name: '确认支付 ¥115.20' })).toBeVisible()
  await page.goBack()
  await expect(top.getByRole('button', { name: /15:00-16:00/ })).toBeVisible()
  await page.goBack()
  await openBooking('4小时')
  // Neither the address, the hour nor the coupon is chosen again here, so the discounted price
  // already shows that the coupon was kept.
  await top.getByRole('button', { name: '去支付 ¥151.20' }).click()
  await top.getByRole('button', { name: '确认支付 ¥151.20' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top.getByText('支付成功')).toBeVisible()

  // With the newest first, these are the paid order for four hours, then the unpaid ones for 15:00
  // and 13:00. A changed hour leads to a new order and leaves the earlier one as it was.
  const orders = serviceOrdersOf(sandbox.world).slice(0, 3)
  expect(orders.map(({ appointmentStatus }) => appointmentStatus)).toEqual(['2', '0', '0'])
  // The coupon goes to the paid order, although both unpaid ones were made at its reduced price
  // too.
  expect(orders[0]).toMatchObject({
    realMoney: 151.2, userCouponId: '502', address: expect.stringContaining('云帆大厦'),
    appointmentTime: expect.stringContaining('15:00-16:00'),
  })
})
