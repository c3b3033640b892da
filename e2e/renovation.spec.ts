/*
 * Takes a renovation form from draft to approval and lets a neighbour scan the resulting voucher.
 * The owner's page fills in the form, while checkForm() plays the property office directly in the
 * sandbox: its first call sends the form back for changes, its second lets the work begin. The
 * form must be sent before each call. The voucher's code then passes to a second signed-in page as
 * a picture.
 */
import { handleRenovation, renovationsOf } from '../sandbox/features/renovation/renovations.ts'
import { expect, photo, topPage, signInAs, test, withoutReminder } from './app.ts'

test('an owner saves a draft of a renovation form, sends it, corrects it, and gets a voucher that a neighbour can check', async ({
  page, browser, baseURL, sandbox,
}) => {
  // Triples the time limit, as this is one long journey.
  test.slow()
  const top = topPage(page)
  const field = (name: string) => top.locator('.van-field').filter({ hasText: name })
  const section = (name: string) => top.locator('section').filter({ has: page.getByRole('heading', { name, exact: true }) })
  // Confirms the value that the picker opens with, then waits until the popup is gone so that it
  // can't cover the next field.
  const choose = async (name: string, where = top) => {
    await where.locator('.van-field').filter({ hasText: name }).getByRole('button').click()
    await top.locator('.van-popup').getByRole('button', { name: '确认' }).click()
    await expect(top.locator('.van-popup:visible')).toHaveCount(0)
  }
  const addPhotos = async (where = top) => {
    // all() doesn't wait for elements, so the section must already be on the page, or no photo
    // would be added.
    for (const input of await where.locator('input[type=file]').all()) await input.setInputFiles(photo)
    // Vant lays this mask over a photo while it uploads or when it has failed, so a count of zero
    // means the uploads are through.
    await expect(where.locator('.van-uploader__mask')).toHaveCount(0)
  }
  const checkForm = () => handleRenovation(sandbox.world, renovationsOf(sandbox.world)[0])

  await signInAs(page, '13800000001')
  await page.goto('/#/pagesProperty/renovation/renovation')
  await top.getByRole('button', { name: '添加备案' }).click()
  await top.getByRole('button', { name: '自行装修' }).click()
  await top.getByRole('button', { name: '业主本人' }).click()
  await top.getByRole('button', { name: '个人' }).click()
  const owner = section('业主信息')
  await choose('证件类型', owner)
  await owner.getByPlaceholder('请输入业主姓名').fill('王晓梅')
  await top.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('保存成功')).toBeVisible()
  await page.goBack()

  // Stands for whichever card comes first, so the same locator later shows the states after
  // sending and after approval.
  const draft = top.locator('.application-card').first()
  await expect(draft).toContainText('草稿')
  await draft.getByRole('button', { name: '去修改' }).click()
  // Waits until the saved draft has filled the form before typing more into it.
  await expect(owner.getByPlaceholder('请输入业主姓名')).toHaveValue('王晓梅')
  await owner.getByPlaceholder('请输入证件号码').fill('11010519491231002X')
  await owner.getByPlaceholder('请输入手机号码').fill('13800000001')
  await addPhotos(owner)
  await top.getByPlaceholder('请输入装修预算').fill('36000')
  const worker = section('施工方负责人')
  await choose('证件类型', worker)
  await addPhotos(worker)
  await worker.getByPlaceholder('请输入施工方负责人姓名').fill('王晓梅')
  await worker.getByPlaceholder('请输入施工方负责人证件号码').fill('11010519491231002X')
  await worker.getByPlaceholder('请输入施工方负责人手机号码').fill('13800000001')
  await field('施工时间').getByRole('button').click()
  const days = top.locator('.van-calendar__day:not(.van-calendar__day--disabled)')
  // The third and thirteenth selectable days become the start and end of the range.
  await days.nth(2).click()
  await days.nth(12).click()
  await top.locator('.van-calendar').getByRole('button', { name: '确认' }).click()
  await choose('装修服务项目')
  await top.getByPlaceholder('请输入内容').fill('拆除阳台推拉门，重铺地砖')
  await top.getByRole('button', { name: '提交' }).click()
  await expect(draft).toContainText('待审核')

  checkForm()
  await page.goto('/#/pagesSub/mime/message/index')
  await top.getByText('装修备案待修改').click()
  await expect(top.getByRole('alert')).toContainText('补充施工图纸')
  await expect(top.getByPlaceholder('请输入内容')).toHaveValue('拆除阳台推拉门，重铺地砖')
  await addPhotos(section('添加其他资料'))
  await top.getByRole('button', { name: '提交' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/message/index')

  checkForm()
  await page.goto('/#/pagesProperty/renovation/renovation')
  await expect(draft).toContainText('施工中')
  await draft.getByRole('button', { name: '我的装修凭证' }).click()
  // The screenshot stays in memory and is handed to the scanner's file input below, in place of a
  // camera.
  const code = { name: 'code.png', mimeType: 'image/png', buffer: await top.getByAltText('二维码').screenshot({ animations: 'disabled' }) }

  const neighbour = await browser.newPage({ baseURL })
  await signInAs(neighbour, '13800000002')
  await withoutReminder(neighbour, '2')
  await neighbour.goto('/')
  await neighbour.getByText('扫一扫').click()
  await neighbour.getByRole('dialog', { name: '扫一扫' }).locator('input[type=file]').setInputFiles(code)
  await expect(topPage(neighbour).getByText('准予备案')).toBeVisible()
  await expect(topPage(neighbour).getByText('江畔云庭3幢1单元1202室')).toBeVisible()
})
