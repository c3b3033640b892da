import { serviceOrdersOf } from '../sandbox/families/serviceOrders.ts'
import { expect, shown, signInAs, test } from './app.ts'

test('a visit booked with a card whose answer got lost is booked once', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesOrder/myCard/detail?id=885')
  const top = shown(page)
  await top.getByRole('button', { name: '立即预约' }).first().click()
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: '13:00-14:00' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  const before = serviceOrdersOf(sandbox.world).length
  await page.route('**/userOrder/addByPackage', async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  const book = top.getByRole('button', { name: '确认预约' })
  await book.click()
  await expect(page.getByText('网络异常，请检查网络')).toBeVisible()
  await book.click()
  await expect(top.getByText('剩余3次')).toBeVisible()
  expect(serviceOrdersOf(sandbox.world)).toHaveLength(before + 1)
})
