/*
 * Follows a new user from registration to the pages for residents, with the owner of the house in
 * a second browser page. The entry 随手拍 serves as the probe: it first asks the user to apply, then
 * points to the waiting application, and opens its page once the owner has agreed. Each answer
 * depends on the step before, so the order can't change.
 */
import { expect, topPage, signInAs, test } from './app.ts'

test('a new user applies for a house, its owner approves, and the pages for residents open', async ({ page, browser, baseURL }) => {
  const top = topPage(page)
  await page.goto('/#/pagesSub/login/register')
  await top.getByPlaceholder('请输入手机号').fill('13900000003')
  await top.getByRole('button', { name: '获取验证码' }).click()
  await top.getByPlaceholder(/验证码/).fill('123456')
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '注册' }).click()
  await expect(top).toHaveAttribute('data-page', 'pages/home/home')
  await page.goto('/#/pages/mime/mime')
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime') // the home page has the same entries, so the test waits for this page

  await top.getByText('随手拍').click()
  await page.getByRole('button', { name: '去认证' }).click()
  await top.getByPlaceholder('请选择小区').click()
  await expect(top).toHaveAttribute('data-page', 'pagesProperty/community-select/community-select')
  await page.reload() // the form on the page below must still get the chosen community
  await top.locator('.van-cell').filter({ hasText: '江畔云庭' }).click()
  await top.getByPlaceholder('请选择房屋').click()
  // Each tap opens the next level of the list. The exact match keeps 1单元 from also fitting a name
  // such as 11单元.
  for (const name of ['3幢', '1单元', '1202室']) await top.getByText(name, { exact: true }).click()
  await top.getByRole('button', { name: '租户' }).click()
  await top.getByRole('button', { name: '确定' }).click()
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  await top.getByText('随手拍').click()
  await page.getByRole('button', { name: '查看记录' }).click()
  await expect(top.getByText('待审核')).toBeVisible()
  await page.goBack()

  const owner = await browser.newPage({ baseURL })
  await signInAs(owner, '13800000001')
  await owner.goto('/#/pagesSub/house/house')
  await topPage(owner).getByText('江畔云庭 3幢1单元1202室').click()
  // The applicant chose no name, so the owner sees one that ends in 0003, like the phone number
  // 13900000003.
  await topPage(owner).getByText('邻居0003').click()
  await topPage(owner).getByRole('button', { name: '通过' }).click()
  await topPage(owner).getByRole('button', { name: '确定' }).click()
  // Waiting for this page makes sure that the approval has gone through before the other user taps
  // again.
  await expect(topPage(owner)).toHaveAttribute('data-page', 'pagesSub/house/detail')

  // The applicant's page isn't reloaded after the approval, so the app has to notice the new state
  // by itself.
  await top.getByText('随手拍').click()
  await expect(top).toHaveAttribute('data-page', 'pagesProperty/snap/snapReport')
})
