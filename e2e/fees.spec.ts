import { couponsOf } from '../sandbox/ground/coupons.ts'
import { endTrade, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('two bills of two years, with a coupon, are paid in WeChat while the app was closed, and once', async ({ page, context, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/pfp/bills?houseId=91')
  const top = topPage(page)
  await top.getByRole('checkbox').last().click()
  await top.getByRole('button', { name: '立即缴费' }).click()
  await top.getByText('不使用优惠券').click()
  await expect(top.getByText('已选中，可抵扣¥20.00')).toBeVisible()
  await page.reload() // The page below is loaded again too, and must still receive the chosen coupon.
  await top.getByRole('button', { name: '确认使用' }).click()
  await expect(top.getByText('-¥20.00')).toBeVisible()
  await page.reload()
  await expect(top.getByText('-¥20.00')).toBeVisible()
  await top.getByRole('button', { name: '立即缴费' }).click()
  const confirm = top.getByRole('button', { name: /^确认支付 ¥/ })
  const price = (await confirm.innerText()).split(' ')[1]
  await confirm.click()
  await expect(page.getByRole('button', { name: '确认付款' })).toBeVisible()
  await page.close()

  const [reqsn] = [...tradesOf(sandbox.world).keys()]
  endTrade(sandbox.world, reqsn, true)
  const again = await context.newPage()
  await signInAs(again, '13800000001')
  await again.goto('/#/pagesSub/pfp/index')
  await expect(again.getByText('支付成功')).toBeVisible()
  const record = topPage(again).locator('article')
  await expect(record).toContainText(price)
  await expect(record).toContainText('微信支付')
  expect(couponsOf(sandbox.world).find(({ couponName }) => couponName === '物业费立减券')?.used).toBe(true)

  await again.goto('/#/pagesSub/pfp/bills?houseId=91')
  await expect(topPage(again).getByRole('checkbox')).toHaveCount(1)
})
