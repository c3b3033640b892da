/*
 * A parent books a visit, then enrols a child, and leaves the app while the payment is open. The
 * test ends the trade in the sandbox itself, so the app has to learn the result from the server
 * when it is opened again. Both forms are sent with a double click, and the sandbox's lists show
 * how many entries that made.
 */
import { childcareEnrollmentsOf, childcareVisitsOf } from '../sandbox/features/childcare/childcare.ts'
import { endTrade, tradesOf } from '../sandbox/ground/payments.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('a parent books a visit and enrols a child, and the app finds the payment made while it was closed', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesChildcare/pages/index')
  const top = topPage(page)
  await top.getByRole('button', { name: '预约参观' }).click()
  await top.getByPlaceholder('请输入您的姓名').fill('王晓梅')
  await top.getByPlaceholder('请输入手机号').fill('13800000001')
  await top.getByRole('button', { name: '1-2岁' }).click()
  await top.getByText('请选择日期').click()
  // The index starts at 0, so this picks the third date.
  await top.getByRole('radio').nth(2).click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: /^上午/ }).click()
  // The second click must not book a second visit. The expected length also counts visits that the
  // sandbox starts with, so it depends on that data.
  await top.getByRole('button', { name: '立即预约参观' }).dblclick()
  await expect(top.getByText('预约成功！')).toBeVisible()
  expect(childcareVisitsOf(sandbox.world)).toHaveLength(2)

  await top.getByRole('button', { name: '返回首页' }).click()
  await top.getByRole('button', { name: '我要报名' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagesChildcare/pages/enrollment') // both pages show 苗苗班, so the test waits
  await top.getByRole('button', { name: '苗苗班' }).click()
  await top.getByRole('button', { name: '全日托月卡' }).click()
  await top.getByRole('button', { name: '下一步' }).click()
  await top.getByPlaceholder('请输入宝宝姓名').fill('李果果')
  await top.getByText('请选择出生日期').click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('请输入家长姓名').fill('王晓梅')
  await top.getByPlaceholder('请输入手机号').fill('13800000001')
  await top.getByRole('button', { name: '下一步' }).click()
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '提交并支付' }).dblclick()
  await top.getByRole('button', { name: '确认支付 ¥2680.00' }).click()
  // Once this button shows, the payment has been opened, so there is a trade to end below.
  await expect(page.getByRole('button', { name: '确认付款' })).toBeVisible()
  // Leaving for a blank page stops the app's code, so nothing in it can notice the payment when it
  // happens.
  await page.goto('about:blank')
  // This takes the first trade, which is the right one as long as the test opens no other payment
  // before it.
  const [reqsn] = [...tradesOf(sandbox.world).keys()]
  endTrade(sandbox.world, reqsn, true)

  await page.goto('/#/pagesChildcare/pages/my-records?tab=enrollment')
  await expect(top.getByText('支付已完成，工作人员将在1-2个工作日内审核并联系您')).toBeVisible()
  expect(childcareEnrollmentsOf(sandbox.world)).toHaveLength(2)
  // The new enrolment is expected at the front of the list, with the price as a number: ¥2680.00
  // on the button is 2680 here.
  expect(childcareEnrollmentsOf(sandbox.world)[0]).toMatchObject({ payStatus: '3', realMoney: 2680 })
})
