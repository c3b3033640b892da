/*
 * Plays user actions against delayed or aborted backend calls and checks where the app ends up.
 * Before a test, a user signs in and the profile page loads; the test then opens its own page at
 * normal speed and calls beSlow just before the action in question, so that only what follows is
 * delayed. Results are read from the page, from the requests sent, or from the sandbox's own data.
 */
import type { Page } from '@playwright/test'
import { setTimeout as wait } from 'node:timers/promises'
import { feedbackOf } from '../sandbox/features/repairs/propertyFeedback.ts'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { expect, photo, topPage, signInAs, test } from './app.ts'

/**
 * The delay comes first and fallback then passes the call on to the routes registered earlier, so
 * answers come late but are otherwise unchanged. Calls wait side by side: two sent together are
 * both passed on after 2.5 s, not after 5 s.
 */
const beSlow = (page: Page, ms = 2500) => page.route('**/app-api/**', async (route) => {
  await wait(ms)
  await route.fallback().catch(() => {}) // the app may have cancelled the call
})

test.beforeEach(async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await expect(topPage(page).getByText('王晓梅')).toBeVisible()
})

test('a picture that the user removes before it is uploaded stays removed', async ({ page }) => {
  const top = topPage(page)
  await page.goto('/#/pagesProperty/snap/snapReport')
  await expect(top).toHaveAttribute('data-page', 'pagesProperty/snap/snapReport')
  await beSlow(page)
  const uploads: string[] = []
  // Listens before the files are chosen, so that no upload is missed.
  page.on('request', request => void (request.method() === 'POST' && /oss/.test(request.url()) && uploads.push(request.url())))
  await top.locator('input[type=file]').setInputFiles(['1', '2', '3'].map(name => ({ ...photo, name: `${name}.png` })))
  const pictures = top.locator('.van-uploader__preview')
  await expect(pictures).toHaveCount(3)
  await pictures.last().getByRole('button', { name: '取消上传' }).click()
  await expect(pictures).toHaveCount(2)
  await expect(top.getByText('上传中')).toHaveCount(0)
  await wait(3000) // by then the third picture would have been uploaded
  await expect(pictures).toHaveCount(2)
  expect(uploads).toHaveLength(2)
})

test('the payment page opens for the order that was tapped first; a tap on another one shows a message', async ({ page, sandbox }) => {
  // Turns another order of the same user into one that can be paid for an hour (3,600,000 ms).
  // This has to happen before the list is opened, or the second pay button would be missing.
  const other = serviceOrdersOf(sandbox.world).find(({ userId, appointmentStatus }) => userId === '1' && appointmentStatus === '2')!
  Object.assign(other, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 3_600_000 })
  const top = topPage(page)
  await page.goto('/#/pages/car/order')
  const payButton = (price: string) => top.locator('article').filter({ hasText: price }).getByRole('button', { name: '去支付' })
  await expect(payButton('¥138')).toBeVisible()
  await beSlow(page)
  await payButton('¥138').click()
  // Comes while the call of the first tap is still held up by the 2.5 s delay.
  await payButton('¥148').click()
  await expect(page.getByText('正在打开另一笔订单的支付，请稍候')).toBeVisible()
  await expect(top.locator('article').filter({ hasText: '¥138' }).locator('.van-button--loading')).toBeVisible()
  await expect(top.getByRole('button', { name: /^确认支付 ¥/ })).toHaveText(/138/)
})

test('after a profile is saved, it shows only what the server has, even if the user went on typing meanwhile', async ({ page }) => {
  const top = topPage(page)
  await page.goto('/#/pagesSub/mime/myInfo')
  await top.getByRole('button', { name: '编辑' }).click()
  const name = top.getByPlaceholder('请输入昵称')
  await name.fill('小梅')
  await beSlow(page)
  await top.getByRole('button', { name: '确定' }).click()
  await name.focus()
  await page.keyboard.type('梅')
  await expect(page.getByText('保存成功')).toBeVisible()
  // Takes whatever the field shows, with or without the extra character. The test passes either
  // way, as long as a reload brings back the same text.
  const shownName = await name.inputValue()
  // Has to repeat the pattern of beSlow exactly, as routes are removed by pattern; otherwise the
  // reload would be delayed too.
  await page.unroute('**/app-api/**')
  await page.reload()
  await expect(name).toHaveValue(shownName)
})

test('a user cancels two repairs, one after the other, without waiting until the list has loaded again', async ({ page, sandbox }) => {
  const top = topPage(page)
  const repairs = feedbackOf(sandbox.world).filter(({ userId, showType }) => userId === '1' && showType === '1').slice(0, 2)
  repairs.forEach(repair => (repair.repairProgress = '0'))
  await page.goto('/#/pagespropertyServices/repairRequest/repairRecord')
  const buttons = top.getByRole('button', { name: '撤单' })
  await expect(buttons).not.toHaveCount(0)
  await beSlow(page)
  // The second repair is still at index 1 because the list hasn't loaded again. After a refresh
  // without the first repair it would be at index 0.
  for (const index of [0, 1]) {
    await buttons.nth(index).click()
    await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
    await expect(page.getByText('取消报修成功')).toBeVisible()
  }
  await expect.poll(() => repairs.map(({ repairProgress }) => repairProgress)).toEqual(['3', '3'])
})

test('a user whose change couldn\'t be sent can try again at once, even if other calls take long', async ({ page }) => {
  const top = topPage(page)
  await page.goto('/#/pagesSub/mime/familyMember')
  await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/familyMember')
  await top.getByRole('button', { name: '编辑' }).first().click()
  await beSlow(page, 15_000)
  // Playwright asks the newest route first, so this call fails at once instead of waiting 15 s.
  await page.route('**/app/userFamilyMember', route => route.abort())
  for (let tries = 0; tries < 2; tries++) {
    // Waits for the request from before the click, so that it can't be missed. The 8 s limit is
    // shorter than the 15 s delay: a button that stayed blocked until the other calls end would
    // fail the second round.
    await Promise.all([page.waitForRequest('**/app/userFamilyMember'), top.getByRole('button', { name: '确认提交' }).click({ timeout: 8000 })])
  }
})
