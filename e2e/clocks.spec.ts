/*
 * The same round through the app runs three times, on phones whose clock or time zone differs from
 * the server's. Each run books a service, opens codes, invites a visitor and starts a car wash.
 * Dates are compared with the test's own today() and with the sandbox's records, so a date taken
 * from the phone's shifted clock would fail.
 */
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { visitsOf } from '../sandbox/features/visitors/visits.ts'
import { washTimesOf } from '../sandbox/features/washCar/washCarOrders.ts'
import { expect, topPage, signInAs, test, today, withoutReminder } from './app.ts'

/**
 * In milliseconds, so three hours behind is -10,800,000.
 */
const hour = 3600_000

// The first two cases shift the clock and the third changes just the time zone. "as const" keeps
// each entry a tuple, so the three parts have their own types when they are taken apart.
for (const [name, ahead, timezoneId] of [
  ['3 hours behind', -3 * hour, 'Asia/Shanghai'],
  ['2 days ahead', 48 * hour, 'Asia/Shanghai'],
  ['in Los Angeles', 0, 'America/Los_Angeles'],
] as const) {
  test.describe(`a phone that is ${name}`, () => {
    // Options such as the time zone are fixed before a page is created, so they are set for a
    // group and not inside a test. That is why each case has its own describe.
    test.use({ timezoneId })

    test('books a visit, shows codes, invites a visitor and washes a car by the server\'s clock', async ({ page, sandbox: { world } }) => {
      // This is set before the wash begins, so that the machine is still running when the app is
      // opened again at the end.
      washTimesOf(world).run = 60_000
      // The clock has to be replaced before the app loads, or its first reads of the time would be
      // the real ones. It goes on running from the shifted time.
      if (ahead) await page.clock.install({ time: Date.now() + ahead })
      await signInAs(page, '13800000001')
      await withoutReminder(page, '1')
      await page.goto('/')
      const top = topPage(page)
      await top.getByText('个人码').click()
      // A fresh code should have 40 to 59 seconds left. A countdown that mixed the server's time
      // with the phone's would be off by hours.
      await expect(top.getByText(/^[45]\d 秒后自动刷新$/)).toBeVisible()
      await page.goBack()

      await top.getByText('家政保洁').first().click()
      await top.getByRole('dialog').getByText('日常保洁').click()
      await expect(top).toHaveAttribute('data-page', /service-list$/)
      await top.getByRole('heading', { name: '日常保洁', level: 3 }).click()
      await top.getByRole('radio', { name: '3小时' }).click()
      await top.getByRole('button', { name: '立即预约' }).click()
      await top.getByText('请选择上门时间').click()
      await top.getByRole('tab', { name: '明天' }).click()
      await top.getByRole('button', { name: '08:00-09:00' }).click()
      await top.getByRole('button', { name: '确定' }).click()
      await top.getByRole('button', { name: /^去支付/ }).click()
      await top.getByRole('button', { name: /^确认支付/ }).click()
      await page.getByRole('button', { name: '确认付款' }).click()
      await expect(top.getByText('支付成功')).toBeVisible()
      // For the phone that is two days ahead, its own tomorrow would be three days from now, yet
      // the booking must be for the server's tomorrow.
      expect(serviceOrdersOf(world)[0].appointmentTime).toBe(`${today(1)} 08:00-09:00`)

      await page.goto('/#/pagespropertyServices/visitorInvitation/visitorInvitation')
      await top.getByPlaceholder('请填写访客姓名').fill('周老师')
      await top.getByRole('button', { name: '完成' }).click()
      await top.getByText('周老师').click()
      await expect(top.getByAltText('访客邀请码')).toBeVisible()
      // This check would also pass on a page that is still empty, so it comes after the code has
      // appeared.
      await expect(top.getByText('已过期')).toBeHidden()

      const { id, visitTime } = visitsOf(world).find(({ userId, approvalStatus }) => userId === '1' && approvalStatus === '1')!
      expect(visitTime).toBe(today())
      await page.goto(`/#/pagespropertyServices/visitorRegister/visitorQrcode?id=${id}`)
      await page.waitForLoadState('networkidle')
      await expect(top.getByAltText('二维码')).toBeVisible()

      await page.goto('/#/pagesSub/washCar/detail?machineno=100001')
      await top.getByText('选择套餐').click()
      await top.getByRole('radio', { name: '智能机器外观清洗 智能' }).click()
      await top.getByRole('button', { name: '选择支付方式' }).click()
      await top.getByRole('button', { name: /^确认支付/ }).click()
      await page.getByRole('button', { name: '确认付款' }).click()
      await expect(top.getByRole('heading', { name: '正在启动' })).toBeVisible()
      // Going from one hash to another doesn't load the app anew. The blank page in between does,
      // so the app must find the running wash after a fresh start.
      await page.goto('about:blank')
      await page.goto('/#/pagesSub/washCar/index')
      await top.getByText('洗车进行中').click()
      await expect(top.getByRole('heading', { name: '运行中' })).toBeVisible()
    })
  })
}
