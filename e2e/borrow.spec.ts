/*
 * Plays a loan from both sides, with the resident and a member of staff signed in at the same
 * time. Their pages share nothing but the sandbox behind the server, so whatever staff confirm at
 * the desk must reach the resident's open page from there.
 */
import { expect, topPage, signInAs, test } from './app.ts'

test('a resident borrows a ladder, staff hand it out and take it back, and the resident is told about both', async ({
  page, browser, baseURL,
}) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/RentalBorrow/rentalList')
  await top.getByPlaceholder('请输入关键词搜索').fill('梯')
  // The search must leave a single item, because the click below fails if several buttons match.
  await expect(top.getByRole('button', { name: '租借' })).toHaveCount(1)
  await top.getByRole('button', { name: '租借' }).click()
  await top.getByRole('button', { name: '上门' }).click()
  await top.getByRole('button', { name: '请选择归还时间' }).click()
  await top.getByRole('button', { name: '下一步' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByRole('button', { name: '提交' }).click()
  await expect(top).toHaveAttribute('data-page', /RentalBorrowRecord$/)
  await expect(top.locator('article').first()).toContainText('待领取')

  // A page in its own context, so its token doesn't replace the resident's.
  const staff = await browser.newPage({ baseURL })
  const desk = topPage(staff)
  await signInAs(staff, '13800000005')
  await staff.goto('/#/pagespropertyServices/RentalBorrow/RentalOutbound')
  await desk.getByRole('tab', { name: '待出库' }).click()
  await desk.getByText('人字梯').first().click()
  await desk.getByRole('button', { name: '确认出库' }).click()
  // Looks at the resident's page, which hasn't been touched since: the message has to arrive by
  // itself.
  await expect(page.getByText('您借的人字梯正在送来。')).toBeVisible()
  await desk.getByRole('tab', { name: '待入库' }).click()
  await desk.getByText('人字梯').first().click()
  await desk.getByRole('button', { name: '否', exact: true }).click()
  await desk.getByRole('button', { name: '提交' }).click()
  await expect(page.getByText(/人字梯已入库/)).toBeVisible()

  // After the reload, the return has to come from stored data and not from the message just shown.
  await page.reload()
  await top.getByText('人字梯').first().click()
  await expect(top.getByText('归还入库')).toBeVisible()
})
