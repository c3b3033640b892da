/*
 * Runs the app while translateLike swaps its texts the way a translating browser does, and checks
 * that people still read the right words and that taps still work. The swap has to be set up
 * before the app is opened, because an init script only affects documents loaded later. The pauses
 * of readingTime let the new texts get into the page before the next step relies on them.
 */
import { allBillsOf } from '../sandbox/features/fees/propertyFees.ts'
import { createTouchTap, expect, readingTime, signInAs, test, topPage, withoutReminder } from './app.ts'
import { translateLike } from './translator.ts'

for (const browser of ['chrome', 'late chrome', 'safari'] as const) {
  test(`the tiles of the home say what they open if ${browser} translates the app`, async ({ page }) => {
    await translateLike(page, browser)
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto('/')
    const top = topPage(page)
    await expect(top.getByText('政务服务')).toBeVisible()
    await page.waitForTimeout(readingTime)
    // A text that changes after it was read could be overwritten 0.3 s later by the old one, so
    // this is checked after the pause.
    await expect(top.getByText('健康膳食')).toBeVisible()
  })
}

for (const browser of ['chrome', 'safari'] as const) {
  test(`staff and elders get what they read if ${browser} translates the app`, async ({ page }) => {
    await translateLike(page, browser)
    await signInAs(page, '13800000005')
    await withoutReminder(page, '5')
    await page.goto('/#/pagesProperty/venueRent/adminRent/index?communityId=101')
    const top = topPage(page)
    const sheet = page.getByRole('dialog', { name: '选择场地' })
    // A row holds the link to follow, the venue shown at first and the one to choose. In the first
    // round 邻里会客厅 opens the sheet, 小剧场 is picked there, and the button must then say 小剧场.
    for (const [kind, first, wanted] of [['共享空间', '邻里会客厅', '小剧场'], ['私享厨房', '私享厨房·望江间', '亲子烘焙间']]) {
      await top.getByRole('link', { name: kind }).click()
      await top.getByRole('button', { name: first }).click()
      await page.waitForTimeout(readingTime)
      await sheet.getByRole('button', { name: wanted }).click()
      await expect(top.getByRole('button', { name: wanted })).toBeVisible()
      await page.goBack()
    }

    await page.goto('/')
    await top.locator('.tab-bar').getByText('我的').click()
    await page.waitForTimeout(readingTime)
    await top.getByRole('button', { name: '长者模式' }).click()
    await top.locator('.tab-bar').getByText('首页').click()
    await page.waitForTimeout(readingTime)
    await top.getByText('车辆服务').click()
    await expect(top.getByRole('dialog')).toContainText('洗车')
  })

  test(`residents read what is true, and type and tap quickly, if ${browser} translates the app`, async ({ page, sandbox }) => {
    await translateLike(page, browser)
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    const top = topPage(page)
    await page.goto('/#/pagesneighborhood/points/index')
    await expect(top).toContainText('1260')
    await page.waitForTimeout(readingTime)
    // The two parts must add up to the total above: 650 + 610 = 1260.
    await expect(top).toContainText('日常积分650志愿积分610')

    // Takes the first bill of the first group, whoever it belongs to.
    const [bill] = allBillsOf(sandbox.world).values().next().value!
    await page.goto(`/#/pagesOrder/ropertyPayment/detailPay?billId=${bill.id}`)
    await expect(top.getByText('收起')).toBeVisible()
    await page.waitForTimeout(readingTime)
    const tapOnValue = await createTouchTap(top.getByText('收起'))
    // An odd number of taps ends in the opposite state: 收起, 展开, 收起, 展开. The 450 ms are longer than
    // the 300 ms of the translator, so a new label can be swapped before the next tap.
    for (let taps = 0; taps < 3; taps++) {
      await tapOnValue()
      await page.waitForTimeout(450)
    }
    await expect(top.getByText('展开')).toBeVisible()

    await page.goto('/#/pagesProperty/carmanage/addCar')
    await top.getByPlaceholder('请填写车牌号').click()
    const keyboard = top.getByRole('dialog', { name: '车牌号码' })
    await keyboard.getByRole('button', { name: '浙', exact: true }).click({ trial: true })
    // Three equal digits in a row would reveal a swallowed repeat. The 250 ms are shorter than the
    // translator's 300 ms, so the next key comes while the last change is still waiting to be
    // translated.
    for (const key of '浙A11134') {
      const tap = await createTouchTap(keyboard.locator('.keys').getByRole('button', { name: key, exact: true }))
      await tap()
      await page.waitForTimeout(250)
    }
    await expect(keyboard.locator('.boxes')).toHaveText('浙A11134')
  })
}
