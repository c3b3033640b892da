/*
 * Goes through the order tabs as a resident: pays for a court and for a mall order from their
 * cards, and then opens the other kinds one after another. Both payments lead back to the list,
 * where the same card must show its new state, so the locators are kept and looked up again after
 * the return.
 */
import { expect, topPage, signInAs, test } from './app.ts'

test('orders of every kind are in one tab, and can be paid from there', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/')
  const top = topPage(page)
  await top.locator('.van-popup__close-icon').click()
  await page.getByText('订单', { exact: true }).click()

  await top.getByRole('tab', { name: '共享空间' }).click()
  const court = top.locator('article').filter({ hasText: '1号羽毛球场' })
  await court.getByRole('button', { name: '去支付' }).click()
  await top.getByRole('button', { name: '确认支付 ¥40.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top).toHaveAttribute('data-page', /reservationResult$/)
  await page.goBack()
  await expect(court).toContainText('待使用')

  await top.getByRole('tab', { name: '商城订单' }).click()
  const fruit = top.locator('article').filter({ hasText: '赣南脐橙' })
  await fruit.getByRole('button', { name: '去付款' }).click()
  // The mall's order page is in a frame, so its buttons have to be looked up there, while 关闭
  // belongs to the app around it.
  await top.frameLocator('iframe').getByRole('button', { name: '立即支付 ¥85.60' }).click()
  await expect(top.frameLocator('iframe').getByText('待发货')).toBeVisible()
  await top.getByLabel('关闭').click()
  await expect(fruit).toContainText('待发货')

  const orders = top.locator('article')
  for (const [kind, shows] of [['洗车订单', '室内自助洗车机'], ['现场消费', '云庭社区食堂'], ['洗衣订单', '洗衣明细'], ['餐饮订单', '番茄牛腩饭']]) {
    // Scrolling down first makes the change of tab start from the end of a list, where a kept
    // scroll position would hide the top of the next one.
    await orders.last().scrollIntoViewIfNeeded()
    // A click can miss its tab while the row of tabs is scrolling, so the test tries again.
    await expect(async () => {
      await top.getByRole('tab', { name: kind }).click()
      await expect(orders.first()).toContainText(shows, { timeout: 1000 })
    }).toPass()
    // The lower edge of a tab is y plus height: a tab at 46 that is 44 high ends at 90, so the
    // first order has to start below 90.
    const [order, tabs] = await Promise.all([orders.first(), top.getByRole('tab', { name: '全部' })].map(part => part.boundingBox()))
    expect(order!.y).toBeGreaterThan(tabs!.y + tabs!.height)
  }
})
