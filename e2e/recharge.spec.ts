/*
 * Ends a recharge's payment while the app isn't loaded, then reopens the app and expects the
 * result and the new balance.
 */
import { endTrade, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('if a recharge was paid in WeChat while the app was closed, the app shows it when it opens again', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/mime/wallet/wallet')
  await expect(topPage(page).getByText('511.00', { exact: true })).toBeVisible()
  await topPage(page).getByRole('button', { name: '去充值' }).click()
  await topPage(page).getByPlaceholder('请输入自定义充值金额').fill('260')
  await expect(topPage(page).getByText('赠25.00元')).toBeVisible()
  await topPage(page).getByRole('button', { name: '立即充值' }).click()
  await topPage(page).getByRole('button', { name: '确认支付 ¥260.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).waitFor()

  // Leaving for a blank page unloads the app, so none of its code runs when the trade ends. Going
  // back loads it again.
  await page.goto('about:blank')
  const [reqsn] = [...tradesOf(sandbox.world).keys()]
  endTrade(sandbox.world, reqsn, true)
  await page.goBack()

  await expect(topPage(page).getByText('支付成功')).toBeVisible()
  await expect(topPage(page).getByText('充值赠送 ¥25', { exact: true })).toBeVisible()
  await topPage(page).getByRole('button', { name: '查看余额' }).click()
  // 511 before, plus 260 paid and 25 as a gift, makes 796.
  await expect(topPage(page).getByText('796.00', { exact: true })).toBeVisible()
})
