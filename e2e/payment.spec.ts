import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { enterPassword, expect, shown, signInAs, test } from './app.ts'

test('the balance has paid for a visit, but the app ends before it hears so: it says so when it opens again', async ({ page, sandbox }) => {
  const before = serviceOrdersOf(sandbox.world).length
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/service/service-list/detail?id=1006')
  const top = shown(page)
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: '13:00-14:00' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: /^去支付/ }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()

  const taken = new Promise(resolve => page.route(/userOrder\/pay/, async route => resolve(await route.fetch())))
  await enterPassword(top)
  await taken
  await page.reload()

  await expect(top.getByText('支付成功')).toBeVisible()
  await expect(top.getByText('余额支付')).toBeVisible()
  expect(serviceOrdersOf(sandbox.world)).toHaveLength(before + 1)
  expect(serviceOrdersOf(sandbox.world)[0].payStatus).toBe('3')
})

test('a reload just as the success opens finds the form again, and is told of it there', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesOrder/card/purchaseCard?couponId=4')
  const top = shown(page)
  await top.getByRole('button', { name: '去支付' }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()
  await enterPassword(top)
  await expect(top.getByText('支付成功')).toBeVisible()
  await page.evaluate(() => history.replaceState(null, '', '#/pagesOrder/card/purchaseCard?couponId=4'))
  await page.reload()
  await expect(top.getByText('支付成功')).toBeVisible()
})
