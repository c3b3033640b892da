import { expect, shown, signInAs, test, withoutReminder } from './app.ts'

test('those who listen come to what opens, hear what it is for, and are told what the app says', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  const top = shown(page)
  await top.locator('.van-field', { hasText: '报修类型' }).getByRole('button').click()
  const picker = top.getByRole('dialog', { name: '报修类型' })
  await expect(picker).toBeFocused()
  await picker.getByRole('button', { name: '取消' }).click()

  await page.goto('/#/pagesSub/mime/setting')
  const signOut = top.getByRole('button', { name: '退出登录' })
  await signOut.click()
  const question = page.getByRole('dialog', { name: '退出登录，确定要退出当前账号吗？' })
  await expect(question).toBeFocused()
  for (let step = 0; step < 4; step++) {
    await page.keyboard.press('Tab')
    await expect(top.locator(':focus')).toHaveCount(0)
  }
  await question.getByRole('button', { name: '取消' }).click()
  await expect(signOut).toBeFocused()

  const said = page.getByRole('status')
  await expect(said).toBeEmpty()
  await top.getByText('检查更新').click()
  await expect(said).toContainText('最新版本')
})
