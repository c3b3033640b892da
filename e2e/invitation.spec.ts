/*
 * Checks visitor codes from both sides of the gate: a resident's shared picture must be readable
 * by the staff, a code must open without a signal, and a visit that isn't approved must be
 * recognised at once. The first test carries the picture from one browser page to the other as a
 * file. The last one changes a visit directly in the sandbox and then opens it as a member of
 * staff.
 */
import { visitsOf } from '../sandbox/features/visitors/visits.ts'
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test('a resident invites a visitor, and the staff at the gate scan the invitation', async ({ page, browser, baseURL }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await top.getByText('来访邀请').click()
  await top.getByPlaceholder('请填写访客姓名').fill('周老师')
  await top.getByRole('button', { name: '完成' }).click()
  await top.getByText('周老师').click()
  const picture = await top.getByAltText(/^访客邀请码，周老师，江畔云庭.+，有效期至.+ 23:59$/).getAttribute('src')
  await top.locator('.van-nav-bar__right').click()
  await page.getByRole('button', { name: '微信好友' }).click()
  await page.getByText('发送给朋友').click()

  const staff = await browser.newPage({ baseURL })
  await signInAs(staff, '13800000005')
  await withoutReminder(staff, '5')
  await staff.goto('/')
  await staff.getByText('扫一扫').click()
  // The source of the picture is a data address, so the part after the comma is the file itself in
  // base64.
  await staff.locator('input[type=file]').setInputFiles({
    name: 'poster.png', mimeType: 'image/png', buffer: Buffer.from(picture!.split(',')[1], 'base64'),
  })
  await expect(topPage(staff)).toHaveAttribute('data-page', 'pagespropertyServices/visitorInvitation/myInvitation/verifyqrcode')
  await expect(topPage(staff).getByText('周老师')).toBeVisible()
})

test('a resident can show the visitor\'s code from the open list, though there is no signal at the gate', async ({ page, context }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/visitorInvitation/myInvitation/myInvitation')
  await topPage(page).getByText('苏姐一家').waitFor()
  // What the list fetches ahead must have arrived before the connection is cut, as the tap below
  // can't load anything more.
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  await topPage(page).getByText('苏姐一家').click()
  await expect(topPage(page).getByAltText(/^访客邀请码，苏姐一家/)).toBeVisible()
})

test.describe('on a small phone', () => {
  test.use({ viewport: { width: 320, height: 568 } })

  test('the gate sees at once that a visit isn\'t approved, whatever the visitor has written above it', async ({ page, sandbox }) => {
    const visit = visitsOf(sandbox.world).find(({ approvalStatus }) => approvalStatus === '0')!
    await signInAs(page, '13800000005')
    for (const fields of [['visitorName', 'visitReason'], ['visitHouse', 'visitLicensePlate']] as const) {
      // The long text imitates an approval and pushes the real result down. Nothing restores the
      // first pair, so in the second round all four fields are long.
      for (const field of fields) visit[field] = '审核结果：通过 '.repeat(40)
      for (const isOldMode of [false, true]) {
        await page.addInitScript(isOldMode => void (localStorage['storage_data'] = JSON.stringify({ isOldMode })), isOldMode)
        // The part before the `#` differs each time, such as `visitorNamefalse` and then
        // `visitorNametrue`. This forces a full load, so the changed visit and the stored mode
        // take effect.
        await page.goto(`/?${fields[0]}${isOldMode}#/pagespropertyServices/visitorRegister/verifyqrcode?id=${visit.id}`)
        // A ratio of 1 demands that the whole alert fits on the small screen without scrolling.
        await expect(topPage(page).getByRole('alert')).toBeInViewport({ ratio: 1 })
      }
    }
  })
})
