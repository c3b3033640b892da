import { expect, shown, signInAs, test } from './app.ts'

test.use({ userAgent: 'Mozilla/5.0 (iPhone) MicroMessenger miniProgram' })

test('inside WeChat an outside page has its course paid, and is shown again with the answer', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await shown(page).getByText('书法课').click()
  const course = shown(page).frameLocator('iframe')
  await course.getByRole('button', { name: '微信支付' }).click()
  await page.getByRole('button', { name: '取消付款' }).click()
  await expect(course.getByText('已取消支付')).toBeVisible()

  await course.getByRole('button', { name: '微信支付' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(course.getByText('报名成功')).toBeVisible()
})
