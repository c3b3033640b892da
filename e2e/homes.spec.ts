/*
 * Takes one rental listing through its whole life in two browser pages: the owner publishes, edits
 * and deletes it, and a neighbour looks for it by rent. The steps share that one listing, so each
 * needs the state left by the step before. The screen shows what each user sees, while the
 * sandbox's own list of homes shows how many records there really are.
 */
import { listingsOf } from '../sandbox/features/houseMarket/housingListings.ts'
import { expect, photo, topPage, signInAs, test } from './app.ts'

test('a home is published, found by a neighbour, changed by its owner and deleted', async ({ page, browser, baseURL, sandbox }) => {
  const homes = listingsOf(sandbox.world)
  // The same array is measured again after publishing and after deleting, so the test needs
  // `listingsOf` to return the live list and not a copy.
  const count = homes.length
  const title = '江边小两居，带书房'
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesneighborhood/propertyRent/list')
  const owner = topPage(page)
  await owner.getByRole('button', { name: '发布' }).click()
  await page.getByText('我要出租').click()
  await owner.getByRole('textbox', { name: '小区' }).click()
  await page.getByText('滨江区').last().click()
  await expect(page.getByRole('option', { name: '江畔云庭' })).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  const texts = {
    bedroomCount: '2', livingRoomCount: '1', rentAmount: '3100', title, floorNum: '7', area: '66.5', elevatorCount: '1',
    householdCount: '3',
  }
  for (const [name, text] of Object.entries(texts)) await owner.locator(`input[name=${name}]`).fill(text)
  await owner.locator('.van-field', { hasText: '租期' }).getByRole('button').click()
  await page.getByRole('button', { name: '确认' }).click()
  await owner.locator('input[type=file]').setInputFiles(photo)
  await owner.getByLabel('联系人').fill('王晓梅')
  await owner.getByLabel('联系方式').fill('13800000001')
  // A hasty user taps twice, yet there must be one new record: a second one would make the length
  // `count + 2` below.
  await owner.getByRole('button', { name: '确定' }).dblclick()
  await expect(owner.getByText(title)).toBeVisible()
  expect(homes).toHaveLength(count + 1)

  const neighbour = await browser.newPage({ baseURL })
  await signInAs(neighbour, '13800000002')
  await neighbour.goto('/#/pagesneighborhood/propertyRent/list')
  const neighbourPage = topPage(neighbour)
  await neighbourPage.getByRole('button', { name: '筛选' }).click()
  // The new rent of 3100 lies between 3050 and 3150, and `toHaveText` with an array of one title
  // also demands that no other card is found.
  await neighbourPage.getByLabel('租金最低价').fill('3050')
  await neighbourPage.getByLabel('租金最高价').fill('3150')
  await neighbourPage.getByRole('button', { name: '搜索' }).click()
  await expect(neighbourPage.locator('.home-card h3')).toHaveText([title])
  await neighbourPage.getByText(title).click()
  await expect(neighbourPage.getByRole('button', { name: '我要咨询' })).toBeVisible()

  await owner.getByText('我的', { exact: true }).click()
  await owner.getByText(title).click()
  await owner.getByRole('button', { name: '编辑' }).click()
  await owner.locator('input[name=rentAmount]').fill('2950')
  await owner.getByRole('button', { name: '确定' }).click()
  await expect(owner.getByText('¥2950元/月')).toBeVisible()
  await neighbour.goBack()
  // The limits aren't typed again, so the panel must have kept 3050 to 3150 after going back. The
  // new rent of 2950 lies below them, which leaves the list empty.
  await neighbourPage.getByRole('button', { name: '筛选' }).click()
  await neighbourPage.getByRole('button', { name: '搜索' }).click()
  await expect(neighbourPage.getByText('暂无房源')).toBeVisible()

  await owner.getByRole('button', { name: '编辑' }).click()
  await owner.locator('button', { hasText: '删除' }).click()
  await page.getByRole('button', { name: '确定' }).last().click()
  await expect(owner).toHaveAttribute('data-page', 'pagesneighborhood/propertyRent/myList')
  // Waiting for the owner's other home proves that the list has loaded. Without this, `toBeHidden`
  // would also pass on a list that is still empty.
  await expect(owner.getByText('自家空着的两居')).toBeVisible()
  await expect(owner.getByText(title)).toBeHidden()
  expect(homes).toHaveLength(count)
})
