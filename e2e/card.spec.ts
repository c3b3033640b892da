import { cardsOf } from '../sandbox/features/serviceOrders/cardOrders.ts'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('a visit is booked with a prepaid card only once, though the server\'s first answer got lost', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesOrder/myCard/detail?id=885')
  const top = topPage(page)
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
  await top.getByRole('button', { name: '确认预约' }).click()
  await expect(page.getByText('预约成功')).toBeVisible()
  await expect(top.getByText('剩余3次')).toBeVisible()
  expect(serviceOrdersOf(sandbox.world)).toHaveLength(before + 1)
})

test('a resident buys a prepaid card, books a visit with it, and can return it only after cancelling the visit', async ({
  page, sandbox,
}) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesOrder/card/index')
  const top = topPage(page)
  await top.getByText('全屋焕新卡').click()
  await top.getByRole('button', { name: '立即购买' }).click()
  await top.getByRole('button', { name: '去支付' }).dblclick()
  await top.getByRole('button', { name: '确认支付 ¥498.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top.getByText('支付成功')).toBeVisible()
  expect(cardsOf(sandbox.world).filter(({ packageId }) => packageId === '2')).toMatchObject([{ payStatus: '3', orderMoney: 498 }])

  await top.getByRole('button', { name: '查看订单' }).click()
  await top.getByRole('button', { name: '预约服务' }).click()
  await top.getByRole('button', { name: '立即预约' }).first().click()
  await top.getByText('请选择上门时间').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: '13:00-14:00' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '确认预约' }).click()
  await expect(top.getByText('剩余0次')).toBeVisible()

  async function requestRefund(reason: string) {
    await top.getByRole('button', { name: '申请退款' }).click()
    await top.getByPlaceholder('请选择退款原因').click()
    await page.getByRole('dialog').getByRole('button', { name: reason }).click()
    await top.getByRole('button', { name: '提交' }).click()
    await page.getByRole('button', { name: '确定' }).click()
  }
  await page.goBack()
  await requestRefund('暂时用不上')
  await expect(page.getByText('卡券中的服务已被使用，不可申请退款')).toBeVisible()

  await page.goto('/#/pages/car/order')
  await top.locator('article').filter({ hasText: '全屋深度保洁' }).first().click()
  await requestRefund('重复付款')
  await expect(top.getByRole('heading', { name: '退款中' })).toBeVisible()
  await page.goBack()
  await top.getByRole('tab', { name: '卡券订单' }).click()
  await top.locator('article').filter({ hasText: '全屋焕新卡' }).click()
  await requestRefund('暂时用不上')
  await expect(top.getByRole('heading', { name: '退款中' })).toBeVisible()
  expect(cardsOf(sandbox.world)[0]).toMatchObject({ payStatus: '5', refundMoney: 498 })
})
