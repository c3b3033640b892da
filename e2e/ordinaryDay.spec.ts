/*
 * Plays one resident's errands in a row: messages, a visitor, a repair and a paid cleaning, while
 * one kind of request hangs. The taps go through a helper that measures the button twice before it
 * clicks, so a late change of layout or a covering popup makes the test fail. The steps share one
 * page and its history, so each has to end where the next one can start.
 */
import type { Locator } from '@playwright/test'
import { expect, photo, topPage, signInAs, test, withoutReminder } from './app.ts'

/**
 * Milliseconds between the two measurements, in which a late image or list can still push the
 * button away.
 */
const reactionTime = 400
const tapTimeout = 5000

/** Fails if the button moves before the tap. */
async function tap(button: Locator) {
  await button.waitFor()
  // A trial click does the checks of a click without clicking: the button has to be visible,
  // still, enabled and uncovered. The first position is therefore taken after animations have
  // ended.
  await button.click({ trial: true, timeout: tapTimeout })
  const before = await button.boundingBox()
  await button.page().waitForTimeout(reactionTime)
  const after = await button.boundingBox()
  expect(Math.round(after!.y - before!.y), `the way in px that ${button} has moved from the finger`).toBe(0)
  await button.click({ timeout: tapTimeout })
}

test('on an ordinary day nothing interrupts the user and no button moves, though one list never loads', async ({ page }) => {
  const top = topPage(page)
  // These locators are looked up anew at each use, so they can be defined before the login and
  // serve all steps.
  const button = (name: string | RegExp) => top.getByRole('button', { name })
  const text = (words: string | RegExp) => top.getByText(words).first()
  const sheet = top.getByRole('dialog')

  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  await top.locator('.service-waterfall article').first().waitFor()
  // The handler neither answers nor aborts, so a matching request stays open for the rest of the
  // test. A request with `menuId=3` passes, one without the parameter hangs. The wait above has to
  // come first, so that the home page has its content before this starts.
  await page.route(url => url.pathname.endsWith('/queryServiceInfoList') && !url.searchParams.get('menuId'), () => {})

  await test.step('read the messages, and call the property', async () => {
    await tap(text('我的消息'))
    await tap(button('全部已读'))
    await expect(text('暂无未读消息')).toBeVisible()
    await page.goBack()
    await tap(text('一键呼叫'))
    await tap(page.getByRole('button', { name: '取消', exact: true }))
  })

  await test.step('invite a visitor', async () => {
    await tap(top.getByText('我的', { exact: true }))
    await tap(text('来访邀请'))
    await top.getByPlaceholder('请填写访客姓名').fill('周老师')
    await tap(button('完成'))
    await expect(text('周老师')).toBeVisible()
    await page.goBack()
  })

  await test.step('report a repair', async () => {
    await tap(top.getByText('首页', { exact: true }))
    await tap(text('物业'))
    await tap(text('物业报修'))
    await tap(text('请选择'))
    await tap(text('门窗五金'))
    await tap(button('确认'))
    await tap(top.getByPlaceholder('请选择', { exact: true }))
    await tap(sheet.filter({ hasText: '选择时间' }).getByRole('button', { name: '确认' }))
    await top.getByPlaceholder(/请输入问题详情/).fill('厨房窗户关不上')
    await top.locator('input[type=file]').setInputFiles(photo)
    await tap(button('提交'))
    await expect(text('门窗五金')).toBeVisible()
    // One step back isn't enough, as the repair was reached through 物业. The next step needs the
    // page that has 家政保洁.
    await page.goBack()
    await page.goBack()
  })

  await test.step('book a cleaning, cancel its payment, correct the hour, and pay', async () => {
    await tap(text('家政保洁'))
    await tap(sheet.getByText('日常保洁'))
    await tap(top.getByRole('heading', { name: '日常保洁', level: 3 }))
    await tap(top.getByRole('radio', { name: '3小时' }))
    await tap(button('立即预约'))
    await tap(text('请选择上门时间'))
    await tap(sheet.getByRole('tab', { name: '后天' }))
    await tap(button('13:00-14:00'))
    await tap(button('确定'))
    await tap(text('不使用优惠券'))
    await tap(top.getByRole('radio', { name: '全场服务九折券' }))
    await tap(button(/^去支付/))
    await tap(button(/^确认支付/))
    // The cancelled payment leads back to a form that must still hold the user's choices: the
    // button for the time is found by the hour chosen before, 13:00-14:00, and then changed to
    // 15:00-16:00.
    await tap(page.getByRole('button', { name: '取消付款' }))
    await page.goBack()
    await tap(button(/13:00-14:00/))
    await tap(button('15:00-16:00'))
    await tap(button('确定'))
    // The pattern fixes only the start of the label, so whatever follows it, such as an amount,
    // may differ after the change.
    await tap(button(/^去支付/))
    await tap(button(/^确认支付/))
    await tap(page.getByRole('button', { name: '确认付款' }))
    await expect(text('支付成功')).toBeVisible()
    await tap(button('返回首页'))
  })
})
