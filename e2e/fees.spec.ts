/*
 * The first test pays fees with a coupon, reloading on the way and closing the app before the
 * payment ends, and then expects the reopened app to show the result. The trade is ended directly
 * in the sandbox, with no page open. The second test loads the fees of a house while the request
 * for the account never gets an answer.
 */
import { couponsOf } from '../sandbox/ground/coupons.ts'
import { endTrade, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('fees are paid with a coupon in WeChat while the app is closed, and the app then shows one payment', async ({
  page, context, sandbox,
}) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/pfp/bills?houseId=91')
  const top = topPage(page)
  await top.getByRole('checkbox').last().click()
  await top.getByRole('button', { name: '立即缴费' }).click()
  await top.getByText('不使用优惠券').click()
  await expect(top.getByText('已选中，可抵扣¥20.00')).toBeVisible()
  await page.reload() // This also reloads the page below, which must still receive the chosen coupon.
  await top.getByRole('button', { name: '确认使用' }).click()
  await expect(top.getByText('-¥20.00')).toBeVisible()
  // The first reload tested the page for choosing a coupon; this one tests that the payment page
  // itself keeps the choice.
  await page.reload()
  await expect(top.getByText('-¥20.00')).toBeVisible()
  await top.getByRole('button', { name: '立即缴费' }).click()
  const confirm = top.getByRole('button', { name: /^确认支付 ¥/ })
  // The label has one space before the amount, so the second part is the price with its ¥ sign,
  // ready to compare with the record.
  const price = (await confirm.innerText()).split(' ')[1]
  await confirm.click()
  await expect(page.getByRole('button', { name: '确认付款' })).toBeVisible()
  await page.close()

  const [reqsn] = [...tradesOf(sandbox.world).keys()]
  endTrade(sandbox.world, reqsn, true)
  const reopened = await context.newPage()
  await signInAs(reopened, '13800000001')
  await reopened.goto('/#/pagesSub/pfp/index')
  await expect(reopened.getByText('支付成功')).toBeVisible()
  // Text checks on a locator fail if it matches several elements, so the checks below also prove
  // that there is just one record.
  const record = topPage(reopened).locator('article')
  await expect(record).toContainText(price)
  await expect(record).toContainText('微信支付')
  expect(couponsOf(sandbox.world).find(({ couponName }) => couponName === '物业费立减券')?.used).toBe(true)

  await reopened.goto('/#/pagesSub/pfp/bills?houseId=91')
  await expect(topPage(reopened).getByRole('checkbox')).toHaveCount(1)
})

test('the fees of the current house load even if the server can\'t load the account', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/pfp/index')
  // The house is saved by the app at some point after loading, and the reload below needs it, so
  // the test waits for it.
  await expect.poll(() => page.evaluate(() => localStorage.currentHouse)).toContain('"91"')
  // An empty handler leaves the request open for good, which is harder on the app than an error it
  // could react to.
  await page.route('**/getInfo', () => {})
  await page.goto('/#/pagesSub/pfp/pay?houseId=91')
  // The goto above changes just the hash. The reload makes the app start again with the account
  // request blocked.
  await page.reload()
  await expect(topPage(page).getByText('江畔云庭3幢1单元1202室')).toBeVisible()
  await expect(topPage(page).getByText('缴费周期')).toBeVisible()
})
