/*
 * Follows loyalty points through two signed-in pages: a resident earns 10 by checking in, spends
 * 60 on a shopping bag, and a staff member redeems the code read from the resident's page. The
 * balance ties the steps together, going from 1260 to 1270 to 1210, so their order matters.
 */
import { enterPassword, expect, topPage, signInAs, test } from './app.ts'

test('a resident checks in for points, exchanges points for goods, and staff redeem the voucher', async ({ page, browser, baseURL }) => {
  const top = topPage(page)
  // In December the page shows a notice about points that expire soon. The test closes it.
  const notice = top.getByRole('dialog').filter({ hasText: '积分即将过期提醒' })
  // Playwright runs this handler whenever the notice is in the way of an action or assertion, so
  // no step has to expect it.
  await page.addLocatorHandler(notice, () => notice.getByRole('button', { name: '我知道了' }).click())
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesneighborhood/points/index')
  const balance = top.locator('section').filter({ hasText: '当前可用积分' })
  await expect(balance).toContainText('1260')

  await top.getByRole('tab', { name: '积分获取' }).click()
  await top.getByRole('button', { name: '签到领积分' }).click()
  await expect(top.getByText('今日签到可领 10 积分')).toBeVisible()
  await top.getByRole('button', { name: '立即签到' }).click()
  await expect(top.getByText('签到成功')).toBeVisible()
  await top.getByRole('button', { name: '知道了' }).click()
  await expect(top.getByRole('button', { name: '已签到' })).toBeDisabled()
  await page.goBack()
  await expect(balance).toContainText('1270')

  await top.getByRole('tab', { name: '积分兑换' }).click()
  await top.locator('article').filter({ hasText: '棉麻环保购物袋' }).getByRole('button', { name: '立即兑换' }).click()
  await expect(top.getByText('兑换后剩余：1210 积分')).toBeVisible()
  await top.getByRole('button', { name: '确认兑换' }).click()
  await enterPassword(top)
  await expect(balance).toContainText('1210')

  await top.getByText('积分订单').click()
  // The second filter tells the voucher from the goods card with the same name. A locator is
  // looked up anew at each use, so the last check sees the voucher's new state.
  const voucher = top.locator('article').filter({ hasText: '棉麻环保购物袋' }).filter({ hasText: '有效期至' })
  await voucher.getByRole('button', { name: '查看核销码' }).click()
  const code = await top.getByText(/^JF\d+$/).textContent()

  // A page made from the browser has its own context, so this sign-in doesn't replace the
  // resident's.
  const staff = await browser.newPage({ baseURL })
  await signInAs(staff, '13800000005')
  await staff.goto('/#/pagesSub/points/review/review')
  await topPage(staff).getByPlaceholder('请输入核销码').fill(code!)
  await topPage(staff).getByRole('button', { name: '查询' }).click()
  await expect(topPage(staff).getByText('棉麻环保购物袋')).toBeVisible()
  await topPage(staff).getByRole('button', { name: '确认核销' }).click()
  await expect(topPage(staff).getByText('订单已全部核销')).toBeVisible()

  await expect(voucher).toContainText('已使用')
  await page.goto('/#/pages/mime/mime')
  await expect(top.getByRole('button', { name: '我的积分' })).toContainText('1210')
})
