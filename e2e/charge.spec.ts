/*
 * Two browser tests follow a payment at a service point from both ends. In the first, the resident
 * and the staff use separate pages against the same sandbox, so what one does must show up on the
 * other's screen. The second breaks off a payment halfway and reads the sandbox's own state to see
 * what became of the coupon and the order. Requests that a step will cause are awaited by promises
 * created before that step.
 */
import { chargeOrdersOf } from '../sandbox/features/servicePoint/chargeOrders.ts'
import { couponsOf } from '../sandbox/ground/coupons.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('a resident pays at a service point, the staff hear the amount and refund a part of it, and the resident is notified', async ({
  page, browser, baseURL,
}) => {
  // A separate context has its own storage, so the staff's sign-in and the resident's can exist
  // side by side.
  const desk = await (await browser.newContext({ baseURL, viewport: page.viewportSize() })).newPage()
  await signInAs(desk, '13800000007')
  await desk.goto('/#/pages/mime/mime')
  await expect(topPage(desk).getByText('何收银')).toBeVisible()
  // The wait starts here but is awaited only after the payment, because the request may be sent
  // long before the test gets to it.
  const spoken = desk.waitForRequest(request => request.url().includes('/tts/text'))

  await signInAs(page, '13800000001')
  await page.goto('/')
  const top = topPage(page)
  await top.locator('.van-popup__close-icon').click()
  await top.getByText('扫一扫').first().click()
  await page.getByRole('button', { name: '输入内容' }).click()
  await page.getByPlaceholder('粘贴二维码的内容').fill('{"type":"chargeServicePointPay","params":"servicePointId=1"}')
  await page.getByRole('button', { name: '确定' }).click()
  await top.getByPlaceholder('0.00').fill('26.5')
  await top.getByText('不使用优惠券').click()
  await page.getByText('邻里食堂立减券').click()
  await top.getByRole('button', { name: '立即支付' }).click()
  // 26.50 less the coupon's 5.00 leaves 21.50.
  await top.getByRole('button', { name: '确认支付 ¥21.50' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top.getByText('支付成功')).toBeVisible()

  // The spoken text drops the final zero, while the order's card below shows ¥21.50.
  expect(new URL((await spoken).url()).searchParams.get('text')).toBe('微信收款21.5元')
  await desk.getByText('微信收款21.5元').click()
  const order = topPage(desk).locator('.me-card').first()
  await expect(order).toContainText('¥21.50')
  await order.getByRole('button', { name: '退款' }).click()
  await desk.getByRole('button', { name: '50%' }).click()
  const amount = desk.getByLabel('退款金额')
  // Half of 21.50 is 10.75.
  await expect(amount).toHaveValue('10.75')
  await amount.click()
  // The typed digit must replace the suggested 10.75 and not be added to it; the refund of ¥9.00
  // at the end proves that.
  await desk.keyboard.type('9')
  await desk.getByPlaceholder('请输入退款原因').fill('少了一份汤')
  await desk.getByRole('button', { name: '确认退款' }).click()
  await expect(desk.getByText('退款申请已提交')).toBeVisible()

  await page.locator('.phone-notification').filter({ hasText: '退款已到账' }).click()
  await expect(top.locator('.me-card').first()).toContainText('退款金额¥9.00')
})

test('if the app closes while it waits for the payment to open, the coupon can be used again when the resident is back', async ({
  page, context, sandbox: { world },
}) => {
  // The test keeps this one object and reads its used flag before and after the restart, so it
  // relies on the sandbox changing the coupon in place.
  const coupon = couponsOf(world).find(({ couponName }) => couponName === '邻里食堂立减券')!
  const form = '/#/pagesCharge/servicePoint/pay?servicePointId=1'
  await signInAs(page, '13800000001')
  await page.goto(form)
  const top = topPage(page)
  await top.getByPlaceholder('0.00').fill('26')
  await top.getByText('不使用优惠券').click()
  await page.getByText(coupon.couponName!).click()
  await top.getByRole('button', { name: '立即支付' }).click()
  // The handler passes the request on to the server but never answers the page. The order
  // therefore exists while the app still waits, which is the moment the test wants to catch.
  const isOrdered = new Promise(resolve => page.route(/charge\/order\/pay/, async route => resolve(await route.fetch())))
  await top.getByRole('button', { name: /^确认支付/ }).click()
  await isOrdered
  expect(coupon.used).toBe(true)
  await page.close()

  // The new page shares the context, and with it the local storage that the closed page left
  // behind.
  const later = await context.newPage()
  await signInAs(later, '13800000001')
  await later.goto(form)
  // The flag is a plain value in the sandbox with no locator to wait for it, so the test polls
  // until the reopened app has had the coupon released.
  await expect.poll(() => coupon.used).toBe(false)
  expect(chargeOrdersOf(world)[0].payStatus).toBe('2')
})
