/*
 * Follows a car wash from the scan of a machine to its end, paid in three ways: through a payment
 * request with a coupon, from the balance, and from a package bought before. The pages are driven
 * in the browser, while the sandbox's world tells what they don't prove, such as the number of
 * orders or the balance. The two tests that wait for a wash to end set the length of its run
 * before it starts.
 */
import type { Locator, Page } from '@playwright/test'
import { balanceOf } from '../sandbox/features/payment/wallet.ts'
import { washCarOrdersOf, washTimesOf } from '../sandbox/features/washCar/washCarOrders.ts'
import { washPackagesOf } from '../sandbox/features/washCar/washCarPackages.ts'
import { couponsOf } from '../sandbox/ground/coupons.ts'
import { enterPassword, expect, topPage, signInAs, test } from './app.ts'

/**
 * Enters the content of a machine's code by hand instead of using a camera. `from` limits where
 * the scan button is looked for, for example to the card of one package. The dialog that follows
 * is looked for on the whole page.
 */
async function scan(page: Page, machineno: string, from: Locator = topPage(page)) {
  await from.getByRole('button', { name: '扫一扫' }).click()
  await page.getByRole('button', { name: '输入内容' }).click()
  await page.getByPlaceholder('粘贴二维码的内容').fill(JSON.stringify({ type: 'washCar', params: `machineno=${machineno}` }))
  await page.getByRole('button', { name: '确定' }).click()
}

test('a user goes back before paying, pays for a car wash later, and sees it end after a restart; only paying uses the coupon', async ({
  page, sandbox: { world },
}) => {
  washTimesOf(world).run = 12000
  const coupon = couponsOf(world).find(({ couponName }) => couponName === '洗车立减券')!
  // The world may hold orders already, so the test compares with this count instead of expecting a
  // fixed one.
  const before = washCarOrdersOf(world).length
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/washCar/index')
  const top = topPage(page)
  await scan(page, '100002')
  await expect(page.getByText('设备当前状态不可进入')).toBeVisible()
  await scan(page, '100001')
  await top.getByText('选择套餐').click()
  await top.getByRole('radio', { name: '智能机器外观清洗 智能' }).click()
  await top.getByText('选择优惠券').click()
  await top.getByRole('radio', { name: '洗车立减券' }).click()
  await top.getByRole('button', { name: '选择支付方式' }).click()
  await expect(top.getByRole('button', { name: '确认支付 ¥10.00' })).toBeVisible()
  await page.goBack()
  // Choosing the coupon and reaching the payment page must not use it up. Otherwise the second
  // attempt couldn't cost ¥10.00 again.
  expect(coupon.used).toBeFalsy()

  await top.getByRole('button', { name: '选择支付方式' }).click()
  await top.getByRole('button', { name: '确认支付 ¥10.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top.getByRole('heading', { name: '正在启动' })).toBeVisible()
  // Exactly one order is added, although the payment page was opened twice.
  expect(washCarOrdersOf(world)).toHaveLength(before + 1)
  await expect.poll(() => coupon.used).toBe(true)

  // A change of the hash alone would keep the app running. Leaving for a blank page ends it, so
  // the app has to find the running wash again after a new start.
  await page.goto('about:blank')
  await page.goto('/#/pagesSub/washCar/index')
  await top.getByText('洗车进行中').click()
  await expect(top.getByRole('heading', { name: '洗车完成' })).toBeVisible({ timeout: 30000 })
})

test('if a machine stops halfway, the app says so, and the user gets the money back', async ({ page, sandbox: { world } }) => {
  washTimesOf(world).run = 8000
  const before = balanceOf(world, '1')
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/washCar/detail?machineno=100003')
  const top = topPage(page)
  await top.getByText('选择套餐').click()
  await top.getByRole('radio', { name: '智能机器外观清洗 智能' }).click()
  await top.getByRole('button', { name: '选择支付方式' }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()
  await enterPassword(top)
  await expect(top.getByText('设备中途停止')).toBeVisible({ timeout: 30000 })
  await top.getByRole('button', { name: '查看订单' }).click()
  await expect(top.getByRole('heading', { name: '失败' })).toBeVisible()
  // This reads the balance just once, so the money must be back by the time the order is shown as
  // failed.
  expect(balanceOf(world, '1')).toBe(before)
})

test('a user buys a package of washes, and starts a wash from it', async ({ page, sandbox: { world } }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/washCar/packageOrderBuyDetail')
  const top = topPage(page)
  await top.getByRole('radio', { name: '自助工位 3 次卡' }).click()
  await top.getByRole('button', { name: '立即购买' }).click()
  await top.getByRole('button', { name: '确认支付 ¥24.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  const bought = top.locator('article').filter({ hasText: '自助工位 3 次卡' })
  await expect(bought.getByText('室内剩余 3/3')).toBeVisible()

  // This machine starts a wash in the first test, but the package doesn't cover it. The refusal
  // must not cost a wash, as the count at the end shows.
  await scan(page, '100001', bought)
  await expect(page.getByText('该设备不在套餐使用范围内')).toBeVisible()
  await scan(page, '200002', bought)
  await top.getByRole('button', { name: '启动' }).click()
  await expect(top.getByText('剩余时间')).toBeVisible()
  // One of the 3 washes is gone, which leaves 2. The package bought last is expected at the start
  // of the list.
  expect(washPackagesOf(world)[0].indoorRemainTimes).toBe(2)
})
