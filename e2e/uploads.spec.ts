/*
 * Follows forms whose pictures are still on their way when the user submits, leaves, reloads or
 * loses the connection. The usual path is to hold the uploads, fill in the form and submit it, and
 * then either let the uploads through with the function that holdUploads returns, or remove the
 * pictures. The outcome is checked twice: by what the user is told, and by what the sandbox has
 * stored. New entries are expected at the front of its lists, hence the index 0.
 */
import type { Page } from '@playwright/test'
import { helpsOf } from '../sandbox/features/neighbourhood/neighborhoodHelp.ts'
import { feedbackOf } from '../sandbox/features/repairs/propertyFeedback.ts'
import { enterPassword, expect, holdUploads, photo, signInAs, test, topPage } from './app.ts'

/**
 * Expects the picture to be still uploading at the end, so callers hold the uploads first; a quick
 * upload could be over before the check.
 */
async function fillRepair(page: Page) {
  const top = topPage(page)
  await top.getByPlaceholder(/请输入问题详情/).fill('阳台漏水')
  await top.locator('input[type=file]').setInputFiles(photo)
  await expect(top.getByText('上传中')).toBeVisible()
}
/**
 * Confirms both pickers with whatever they offer at first, as the tests only need the fields to be
 * filled.
 */
async function chooseTypeAndTime(page: Page) {
  const top = topPage(page)
  await top.getByText('报修类型', { exact: true }).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('请选择').last().click()
  await top.getByRole('button', { name: '确认' }).click()
}

/**
 * Submits while the picture is held and goes back at once. The caller gets the function that
 * releases the upload, and so decides what happens before it ends.
 */
async function leaveRepairWhileUploading(page: Page) {
  const letThrough = await holdUploads(page)
  await fillRepair(page)
  await chooseTypeAndTime(page)
  await topPage(page).getByRole('button', { name: '提交' }).click()
  await page.goBack()
  return letThrough
}

test.beforeEach(async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await topPage(page).getByRole('button', { name: '设置' }).waitFor()
  // Opens the form from the profile page within the running app, so that going back leads there.
  await page.evaluate(() => (location.hash = '#/pagespropertyServices/repairRequest/repairRequest'))
})

test('if the phone ends the app while a form waits for its pictures, the next start says that it wasn\'t sent', async ({ page, context, sandbox }) => {
  const top = topPage(page)
  const count = feedbackOf(sandbox.world).length
  await top.locator('input[type=file]').setInputFiles(photo)
  // This picture is uploaded completely before the uploads are held, so the form later has one
  // finished and one unfinished picture.
  await expect(top.locator('.van-uploader__preview-delete')).toHaveCount(1)
  await holdUploads(page)
  await fillRepair(page)
  await chooseTypeAndTime(page)
  await top.locator('.bottom-bar').getByRole('button').click()
  await expect(top.locator('.bottom-bar').getByRole('button')).toHaveText('上传中')

  const message = /未提交.*提交后图片还没传完/
  // A second page of the same context shares the stored data. It must not report the form as lost
  // while the first page is still open and waiting.
  const other = await context.newPage()
  await other.goto('/#/pages/mime/mime')
  // A check for absence passes at once, so the message first gets 2.5 s to appear.
  await other.waitForTimeout(2500)
  await expect(other.getByRole('dialog', { name: message })).toHaveCount(0)
  await other.close()

  // Stands for the end of the app: the waiting form is lost from memory, and only what was stored
  // can come back.
  await page.reload()
  await page.getByRole('dialog', { name: message }).getByRole('button', { name: '知道了' }).click()
  await expect(top.getByPlaceholder(/请输入问题详情/)).toHaveValue('阳台漏水')
  // Of the two pictures, only one is expected back.
  await expect(top.locator('.van-uploader__preview')).toHaveCount(1)
  expect(feedbackOf(sandbox.world)).toHaveLength(count)
  // The message was confirmed, so another start must not show it again.
  await page.reload()
  await page.waitForTimeout(2500)
  await expect(page.getByRole('dialog', { name: message })).toHaveCount(0)
})

test('a missing field shows at once while pictures upload, and pictures that hang can be removed, after which the form is sent', async ({
  page, sandbox,
}) => {
  const top = topPage(page)
  await holdUploads(page)
  await fillRepair(page)
  await top.locator('input[type=file]').setInputFiles(photo)
  const button = top.locator('.bottom-bar').getByRole('button')
  await button.click()
  // The short limit matters: the uploads hang, so a check of the fields that waited for them would
  // never show this.
  await expect(top.getByText('请选择报修类型')).toBeVisible({ timeout: 1000 })
  await chooseTypeAndTime(page)
  await button.click()
  await expect(button).toHaveText('上传中')
  // Removing the first picture makes the second one the first, so the same locator works twice.
  // With no picture left to wait for, the form goes out without another press of the button.
  for (let count = 0; count < 2; count++) await top.getByRole('button', { name: '取消上传' }).first().click()
  await expect(page.locator('.dialog-host').getByText('提交成功')).toBeVisible()
  expect(feedbackOf(sandbox.world)[0]).toMatchObject({ description: '阳台漏水', mediaFile: '' })
})

test('a form with a picture is sent after the user has left its page', async ({
  page, sandbox,
}) => {
  const top = topPage(page)
  const letThrough = await leaveRepairWhileUploading(page)
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  letThrough()
  await expect(page.locator('.dialog-host').getByText('提交成功')).toBeVisible()
  // The pattern asks for at least one character, so a form sent without its picture would fail.
  expect(feedbackOf(sandbox.world)[0]).toMatchObject({ description: '阳台漏水', mediaFile: expect.stringMatching(/./) })
  // The page that was left has to be gone from the document too, not just hidden behind another
  // one.
  await expect(page.locator('[data-page$=repairRequest]')).toHaveCount(0)
})

test('if a picture can\'t be uploaded after the user has left the page, they are told, and find the form as they left it', async ({
  page, sandbox,
}) => {
  const top = topPage(page)
  const letThrough = await leaveRepairWhileUploading(page)
  // Has to come before the release, or the upload would succeed.
  await page.context().setOffline(true)
  letThrough()
  await page.getByRole('button', { name: '知道了' }).click()
  // Counted after the failure, so that the one new entry at the end can only come from the second
  // attempt.
  const before = feedbackOf(sandbox.world).length
  await page.context().setOffline(false)
  // Removes the routes that held the uploads, so that the next attempt runs freely. Errors of
  // handlers that are still busy with the old calls are ignored.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await page.evaluate(() => (location.hash = '#/pagespropertyServices/repairRequest/repairRequest'))
  await expect(top.getByPlaceholder(/请输入问题详情/)).toHaveValue('阳台漏水')
  await expect(top.locator('.van-uploader__preview')).toHaveCount(1)
  await top.getByRole('button', { name: '提交' }).click()
  await expect(page.locator('.dialog-host').getByText('提交成功')).toBeVisible()
  expect(feedbackOf(sandbox.world)).toHaveLength(before + 1)
  expect(feedbackOf(sandbox.world)[0].mediaFile).toBeTruthy()
})

test('if nobody could see one of the pictures with which a form was sent, the user decides whether it goes out without it', async ({
  page, sandbox,
}) => {
  const top = topPage(page)
  // Holds the reader of HEIC pictures instead of the uploads, so that the form is submitted before
  // it is known whether the second picture can be shown.
  const letThrough = await holdUploads(page, '**/heicReader*')
  await top.getByPlaceholder(/请输入问题详情/).fill('阳台漏水')
  // Bytes 4 to 11 spell ftypheic, as at the start of a real HEIC file, but no picture follows, so
  // reading it has to fail.
  const damaged = { name: 'scan.heic', mimeType: 'image/heic', buffer: Buffer.from('1234ftypheic damaged') }
  await top.locator('input[type=file]').setInputFiles([photo, damaged])
  await chooseTypeAndTime(page)
  const before = feedbackOf(sandbox.world).length
  const button = top.locator('.bottom-bar').getByRole('button')
  await button.click()
  await expect(button).toHaveText('上传中')
  letThrough()
  await expect(page.getByText('无法显示这张图片，请上传它的截图')).toBeVisible()
  await expect(button).toHaveText('提交')
  // Nothing may be sent yet: the form now has one picture fewer than the user submitted, and only
  // their second press sends it.
  expect(feedbackOf(sandbox.world)).toHaveLength(before)
  await expect(top.locator('.van-uploader__preview')).toHaveCount(1)
  await button.click()
  await expect.poll(() => feedbackOf(sandbox.world).length).toBe(before + 1)
})

test('if a form still needs a password after the user has left it, they are told, and can finish it', async ({ page, sandbox }) => {
  const top = topPage(page)
  const letThrough = await holdUploads(page)
  await page.goto('/#/pagesneighborhood/neighborhoodHelp/list')
  await top.getByRole('button', { name: '发布' }).click()
  await top.getByPlaceholder(/详细描述/).fill('请帮我取快递')
  await top.getByText('支付积分感谢').click()
  await top.getByPlaceholder('输入分值').fill('50')
  await top.getByPlaceholder(/取件码/).fill('取件码 8-1-2207')
  await top.locator('input[type=file]').setInputFiles(photo)
  await top.getByRole('button', { name: '发布' }).click()
  await page.goBack()
  await expect(top).toHaveAttribute('data-page', 'pagesneighborhood/neighborhoodHelp/list')
  letThrough()
  await expect(page.getByRole('dialog', { name: /发起帮忙未提交/ })).toBeVisible()
  await page.getByRole('button', { name: '知道了' }).click()
  await top.getByRole('button', { name: '发布' }).click()
  // The first press, on the list, opens the form again; this one, in the form, submits it. The
  // picture has been let through by now, so the password is the only thing still needed.
  await top.getByRole('button', { name: '发布' }).click()
  await enterPassword(top)
  await expect(top).toHaveAttribute('data-page', 'pagesneighborhood/neighborhoodHelp/list')
  // Nothing was typed again after the return, so these values show that the form was kept.
  expect(helpsOf(sandbox.world).helps[0]).toMatchObject({ content: '请帮我取快递', secretInfo: '取件码 8-1-2207' })
  await expect(page.locator('[data-page$=postHelp]')).toHaveCount(0)
})
