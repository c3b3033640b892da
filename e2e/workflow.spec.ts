import type { Page } from '@playwright/test'
import { expect, phoneOf, photo, shown, signInAs, test } from './app.ts'

async function sign(page: Page) {
  // A tap waits until the sheet stands.
  await shown(page).getByRole('button', { name: '清空' }).click()
  const canvas = (await shown(page).getByLabel('签字区域').boundingBox())!
  await page.mouse.move(canvas.x + 60, canvas.y + 60)
  await page.mouse.down()
  await page.mouse.move(canvas.x + 220, canvas.y + 150, { steps: 8 })
  await page.mouse.up()
  await shown(page).getByRole('button', { name: '保存' }).click()
}

test('an expense above a limit asks for its reason, is signed and sent, and stands among what was submitted', async ({ page }) => {
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/submit')
  const top = shown(page)
  await top.getByText('费用报销').click()

  await top.getByRole('button', { name: '提交流程' }).click()
  await expect(top.getByText('请填写费用类别')).toBeVisible()
  await top.getByText('请选择', { exact: true }).click()
  await top.getByText('客户接待').click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByText('请选择日期').click()
  await top.locator('.van-popup:visible').getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('例如：客户上门拜访').fill('接待业主代表')
  await expect(top.getByText('大额说明')).toBeHidden()
  await top.getByPlaceholder('请输入金额').fill('1280.50')
  await expect(top.getByText('大写：壹仟贰佰捌拾元伍角')).toBeVisible()
  await top.getByPlaceholder('超过 1000 元请说明原因').fill('共八位业主代表')
  await top.locator('input[type=file]').setInputFiles(photo)
  await expect(top.getByRole('link', { name: 'photo.png' })).toBeVisible()

  // What was entered is there again after a reload, its file too.
  await page.reload()
  await expect(top.getByPlaceholder('例如：客户上门拜访')).toHaveValue('接待业主代表')
  await expect(top.getByRole('link', { name: 'photo.png' })).toBeVisible()

  await top.getByText('点击签名').click()
  await top.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('您没有签字哦')).toBeVisible()
  await sign(page)
  await expect(top.getByAltText('签名')).toBeVisible()

  await top.getByRole('tab', { name: '流程步骤' }).click()
  await expect(top.getByRole('tab', { name: '超过1000元' })).toHaveAttribute('aria-selected', 'true')
  await expect(top.getByRole('heading', { name: '财务复核' })).toBeVisible()
  await top.getByRole('button', { name: '提交流程' }).click()
  await expect(top).toHaveAttribute('data-page', 'wflow/submit/submit')
  await top.getByRole('button', { name: '我发起的' }).click()
  await expect(top.getByText('接待业主代表')).toBeVisible()
})

test('an expense is discussed and agreed by two, the second of whom signs, and it is over once it has been paid', async ({ page, browser }) => {
  await signInAs(page, '13800000005')
  await page.goto('/#/wflow/workspace/workspace')
  const top = shown(page)
  await top.getByText('业主代表座谈会').click()
  await expect(top.getByText('两场共二十位业主代表')).toBeVisible()

  await top.getByRole('button', { name: '评论' }).click()
  await top.getByPlaceholder('评论内容').fill('发票已经核对')
  await top.locator('input[type=file]').first().setInputFiles(photo)
  await expect(top.getByRole('link', { name: 'photo.png' })).toBeVisible()
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(top.getByText('刘管家（添加了评论）')).toBeVisible()
  await expect(top.locator('ol').getByRole('link', { name: 'photo.png' })).toHaveAttribute('download', 'photo.png')

  await top.getByRole('button', { name: '同意' }).click()
  await top.getByPlaceholder('审批意见').fill('同意报销')
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(top).toHaveAttribute('data-page', 'wflow/workspace/workspace')

  const other = await phoneOf(browser, '13800000007')
  await other.goto('/#/wflow/workspace/workspace')
  const theirs = shown(other)
  await theirs.getByText('业主代表座谈会').click()
  await expect(theirs.getByText('同意报销')).toBeVisible()
  await theirs.getByRole('button', { name: '同意' }).click()
  await theirs.getByRole('button', { name: '确 认' }).click()
  await expect(other.getByText('请签字后再提交')).toBeVisible()
  await theirs.getByText('点击签名').click()
  await sign(other)
  await expect(theirs.getByAltText('签名')).toBeVisible()
  await theirs.getByRole('button', { name: '确 认' }).click()
  await expect(theirs).toHaveAttribute('data-page', 'wflow/workspace/workspace')
  // The next step is theirs too.
  await theirs.getByText('业主代表座谈会').click()
  await expect(theirs.getByAltText('签字')).toBeVisible()
  await theirs.getByRole('button', { name: '办理完成' }).click()
  await theirs.getByRole('button', { name: '确 认' }).click()
  await expect(theirs).toHaveAttribute('data-page', 'wflow/workspace/workspace')
  await theirs.getByRole('tab', { name: '已处理的' }).click()
  await theirs.getByText('业主代表座谈会').first().click()
  await expect(theirs.getByText('审批通过').first()).toBeVisible()
  await expect(theirs.getByRole('button', { name: '同意' })).toBeHidden()
})
