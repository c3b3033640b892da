import type { Page } from '@playwright/test'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, shown, signInAs, test } from './app.ts'

/** The service does at once what it is asked there, and lets the answer wait. */
const answerLate = (page: Page, path: string, ms = 4000) => page.route(path, async (route) => {
  const response = await route.fetch()
  await wait(ms)
  await route.fulfill({ response })
})

async function fillInvitation(page: Page) {
  const top = shown(page)
  await top.getByText('来访邀请').click()
  await top.getByPlaceholder('请填写访客姓名').fill('周老师')
}
const send = (page: Page) => shown(page).getByRole('button', { name: '完成' }).click()

test.beforeEach(async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
})

test('back, pressed just as a form goes back by itself, doesn\'t close the app below it', async ({ page }) => {
  const top = shown(page)
  await expect(top.getByRole('button', { name: '设置' })).toBeVisible()
  await page.goto('/#/pagesConvenient/wedding/appointment')
  await top.getByRole('button', { name: '提交预约' }).click()
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  await page.evaluate(() => history.back())
  await wait(500)
  await top.getByRole('button', { name: '设置' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/setting')
})

test('who leaves a form that is being sent, and sends it again, has sent it once', async ({ page }) => {
  await answerLate(page, '**/addVisitorInvitation')
  await fillInvitation(page)
  await send(page)
  await page.goBack()
  await fillInvitation(page)
  await send(page)
  await expect(page.getByText('邀请成功')).toBeVisible()
  await expect(shown(page)).toHaveAttribute('data-page', /myInvitation$/)
  await expect(shown(page).getByText('周老师')).toHaveCount(1)
})

test('what has been sent takes no second tap when its next page doesn\'t come', async ({ page }) => {
  await fillInvitation(page)
  await page.waitForLoadState('networkidle')
  await page.route('**/assets/MyInvitations*', route => route.abort())
  await send(page)
  const view = shown(page).getByRole('button', { name: '查看' })
  await expect(view).toBeVisible()
  await expect(shown(page).getByRole('button', { name: '完成' })).toBeHidden()
  await page.unroute('**/assets/MyInvitations*')
  await view.click()
  await expect(shown(page).getByText('周老师')).toHaveCount(1)
})
