/*
 * Pays in the sandbox while answers get lost, pages reload or results come late, and checks that
 * the user learns the outcome and that no second payment slips through. The tests act through the
 * page and then compare the orders and trades in `sandbox.world`, which shows what the server did
 * even when the app never heard of it. A lost answer has to be arranged before the payment starts,
 * and the page may only reload or close once the server has taken the money.
 */
import type { Page } from '@playwright/test'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { providerOf, tradesOf } from '../sandbox/ground/payments.ts'
import dayjs from '../src/platform/dayjs.ts'
import { enterPassword, expect, topPage, signInAs, test, withoutReminder } from './app.ts'

/**
 * Expects the booking form to be open and returns after the password, without waiting for a
 * result, so that the callers can lose the answer. It picks the day after tomorrow, so the hour is
 * never over, whatever the time of the run.
 */
async function payForVisit(page: Page, time: string) {
  const top = topPage(page)
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: time }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: /^去支付/ }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()
  await enterPassword(top)
}

async function openBooking(page: Page) {
  await page.goto('/#/pagesSub/service/service-list/detail?id=1006')
  await topPage(page).getByRole('button', { name: '立即预约' }).click()
}

test('if the app closes before the server answers a payment, it shows the success later, and the next visit is a new order', async ({
  page, context, sandbox,
}) => {
  const before = serviceOrdersOf(sandbox.world).length
  // New orders stand at the front, so cutting off the last `before` entries leaves only them: with
  // 3 old orders and 1 new, `slice(0, -3)` gives 1. There must be an earlier order, since
  // `slice(0, -0)` is empty. `slice(11)` drops the date and its space, which leaves '13:00-14:00'.
  const newOrders = () => serviceOrdersOf(sandbox.world).slice(0, -before)
    .map(({ payStatus, appointmentTime }) => [payStatus, appointmentTime.slice(11)])
  // `route.fetch` sends the request to the server, but the handler never passes the answer on to
  // the page. The promise resolves when the server has answered, so the payment is done and the
  // app doesn't know.
  const loseAnswer = () => new Promise(resolve => page.route(/userOrder\/pay/, async route => resolve(await route.fetch())))
  await signInAs(page, '13800000001')
  const top = topPage(page)
  await openBooking(page)
  // Not awaited here, because the promise can't resolve before the payment below.
  let isMoneyTaken = loseAnswer()
  await payForVisit(page, '13:00-14:00')
  await isMoneyTaken
  await page.reload()
  await expect(top.getByText('支付成功')).toBeVisible()
  await expect(top.getByText('余额支付')).toBeVisible()
  expect(newOrders()).toEqual([['3', '13:00-14:00']])

  await openBooking(page)
  // The handler registered last runs first, so this promise belongs to the second payment.
  isMoneyTaken = loseAnswer()
  await payForVisit(page, '14:00-15:00')
  await isMoneyTaken
  await page.close()
  // A new page of the same context shares its storage, as when the user opens the app again.
  const later = await context.newPage()
  await signInAs(later, '13800000001')
  await openBooking(later)
  await expect(later.getByText('上一笔 ¥158.00 已支付成功')).toBeVisible()
  await later.getByRole('button', { name: '知道了' }).click()
  await payForVisit(later, '15:00-16:00')
  await expect(topPage(later).getByText(/15:00–16:00 上门/)).toBeVisible()
  // The newest order comes first. Three entries show that neither later visit was taken for a
  // repetition of the one before.
  expect(newOrders()).toEqual([['3', '15:00-16:00'], ['3', '14:00-15:00'], ['3', '13:00-14:00']])
})

for (const place of ['pagesOrder/card/purchaseCard?couponId=4', 'pages/home/home']) {
  test(`if a reload leads to an earlier page instead of the success page, that page shows the success: ${place}`, async ({ page }) => {
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto(`/#/${place}`)
    const top = topPage(page)
    await expect(top).toHaveAttribute('data-page', place.split('?')[0])
    const before = await page.evaluate(() => history.state as object)
    await page.goto('/#/pagesOrder/card/purchaseCard?couponId=4')
    await top.getByRole('button', { name: '去支付' }).click()
    await top.getByText('余额支付').click()
    await top.getByRole('button', { name: /^确认支付/ }).click()
    await enterPassword(top)
    await expect(top.getByText('支付成功')).toBeVisible()
    // Puts the earlier state and address into the current entry, so the reload starts the app on
    // that page instead of the success page.
    await page.evaluate(([before, place]) => history.replaceState(before, '', `#/${place}`), [before, place] as const)
    await page.reload()
    await expect(page.getByText(/支付成功/)).toBeVisible()
  })
}

test('while the result of a payment is unknown, the app asks before a second one, also where a sheet covers the note', async ({
  page, sandbox: { world },
}) => {
  const visit = serviceOrdersOf(world).find(({ userId, appointmentStatus }) => userId === '1' && appointmentStatus === '3')!
  // The date and the hours both come from `soon`, so they agree even past midnight. At 09:20 the
  // visit gets the hours 14:00-14:59 of the same day.
  const soon = dayjs().add(5, 'hour')
  Object.assign(visit, { appointmentDate: soon.format('YYYY-MM-DD'), appointmentTime: soon.format('YYYY-MM-DD HH:00-HH:59') })
  // The delay has to outlast the steps below, which need a result that is still unknown.
  providerOf(world).reportDelay = 60_000
  await signInAs(page, '13800000001')
  await page.goto(`/#/pagesOrder/orderDetail?orderId=${visit.id}`)
  const top = topPage(page)
  const note = top.getByText(/^暂未查到支付结果/)
  async function changeTime(time: string) {
    await top.getByRole('button', { name: '修改上门时间' }).click()
    await top.getByRole('tab', { name: '后天' }).click()
    await top.getByRole('button', { name: time }).click()
    await top.getByRole('button', { name: '确定' }).click()
  }

  await changeTime('13:00-14:00')
  await page.getByRole('button', { name: '确认支付' }).click()
  await top.getByRole('button', { name: /^确认支付 ¥/ }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(note).toBeVisible()
  await page.goBack()
  await expect(note).toBeVisible()

  await changeTime('14:00-15:00')
  await page.getByRole('button', { name: '重新支付' }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toBeVisible()
  await expect(note).toBeVisible()
  // The first payment did succeed, though the app couldn't know it. A second trade here would mean
  // that the app had paid again without asking.
  expect([...tradesOf(world).values()].map(({ status }) => status)).toEqual(['paid'])
})

test('on a phone held sideways, all keys for the payment password show at once, also in elder mode', async ({ page }) => {
  await page.setViewportSize({ width: 568, height: 320 })
  await signInAs(page, '13800000001')
  const top = topPage(page)
  await page.goto('/#/pages/mime/mime')
  await top.getByRole('button', { name: '长者模式' }).click()
  await page.goto('/#/pagesOrder/card/purchaseCard?couponId=4')
  await top.getByRole('button', { name: '去支付' }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()
  // A ratio of 1 asks for the entire key inside the window, so one that is cut off at the edge
  // fails.
  for (const key of await top.getByLabel('数字键盘').getByRole('button').all()) await expect(key).toBeInViewport({ ratio: 1 })
  await enterPassword(top)
  await expect(top.getByText('支付成功')).toBeVisible()
})
