/*
 * Checks that dialogs, photos and progress messages stay tied to the page that opened them. Each
 * test opens something on one page, lets a notification or a link put another page on top, and
 * then looks whether it has gone or is waiting for the user's return. The dialogs are located from
 * `page` and not from the top page, so the same locator works whichever page is on top.
 */
import type { Page } from '@playwright/test'
import { nextStep, serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { expect, signInAs, test, topPage, withMicrophone } from './app.ts'

const vacantHomes = '/#/pagesProperty/vacant-rooms/vacant-rooms'

test('a question waits while the page of a notification covers it, and what was typed stays', async ({ page, sandbox: { world } }) => {
  await signInAs(page, '13800000001')
  await page.goto(vacantHomes)
  const top = topPage(page)
  const question = page.locator('.dialog-host').getByRole('dialog')
  await top.getByRole('button', { name: '取消代管' }).first().click()
  await question.getByPlaceholder('请输入取消原因').fill('家人要回来住')

  // The order must belong to the signed-in user, and moving it on in the sandbox makes the app
  // show the notification tapped below.
  const order = serviceOrdersOf(world).find(({ userId, appointmentStatus }) => userId === '1' && appointmentStatus === '2')!
  nextStep(world, order.id)
  await page.getByText('服务人员已接单').click()
  await expect(top.getByText(order.serviceName!)).toBeVisible()
  // This would also pass if the question were gone for good. The typed reason, still there after
  // the step back, shows that it was merely hidden.
  await expect(question).toBeHidden()

  await page.goBack()
  await expect(question.getByPlaceholder('请输入取消原因')).toHaveValue('家人要回来住')
  await question.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('申请成功')).toBeVisible()
})

/**
 * Changes the hash inside the running app, as a link does, so no reload clears the state under
 * test. `void` keeps the result from being sent back.
 */
const openLink = (page: Page, address: string) => page.evaluate(link => void (location.hash = link), address)

test('a link closes an open photo, and its page isn\'t blocked by the running call of the page below', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto(vacantHomes)
  const top = topPage(page)
  const phoneScreen = page.locator('.phone-screen')
  await top.getByRole('button', { name: '代管合同' }).first().click()
  await expect(phoneScreen).toBeVisible()
  await openLink(page, '/pagesProperty/venueRent/apply-list')
  await expect(phoneScreen).toHaveCount(0)

  // Does nothing until the request arrives. Then it holds the function that lets this request
  // continue, so the call runs for as long as the test wants.
  let answerCall = () => {}
  await page.route('**/cancel**', route => void (answerCall = () => void route.continue()))
  await top.getByRole('button', { name: '取消订单' }).first().click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  const indicator = page.locator('.dialog-host').getByText('取消中')
  await expect(indicator).toBeVisible()
  await openLink(page, '/pagesSub/mime/about')
  await expect(indicator).toBeHidden()
  // The call is still unanswered, so its message must come back with its page and vanish only
  // after `answerCall`.
  await page.goBack()
  await expect(indicator).toBeVisible()
  answerCall()
  await expect(page.getByText('取消预约成功')).toBeVisible()
  await expect(indicator).toBeHidden()
})

test('if a link ends a recording, and its upload fails, the question about it waits on its own page', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withMicrophone(page)
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  const top = topPage(page)
  const question = page.getByRole('dialog').filter({ hasText: '上传录音失败' })
  await page.route('**/oss/**', route => route.abort())
  await top.getByRole('button', { name: '录音' }).click()
  await expect(top.getByText('00:00:02')).toBeVisible()
  // Leaving the page ends the recording and starts the upload, so the wait for its failure has to
  // begin before the link.
  const upload = page.waitForEvent('requestfailed')
  await openLink(page, '/pagesSub/mime/about')
  await upload
  await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/about')
  // Without this pause, the check for no question could pass before a misplaced one had time to
  // appear.
  await page.waitForTimeout(1000)
  await expect(question).toHaveCount(0)

  // The upload must be able to succeed before the user asks for it again.
  await page.unroute('**/oss/**')
  await page.goBack()
  await question.getByRole('button', { name: '重新上传' }).click()
  await expect(page.getByText('录音已保存')).toBeVisible()
})
