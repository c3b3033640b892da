/*
 * Books a badminton court and confirms the hour while the wheel is still turning, so the hour
 * isn't known beforehand. The test reads it from the page once it is set, then expects the same
 * hour on the card and in the stored booking.
 */
import { rentBookingsOf } from '../sandbox/features/venues/venueRent.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('a user finds a court, confirms an hour while its wheel still spins, pays, and finds the order', async ({
  page, sandbox,
}) => {
  // Setting the length empties the sandbox's own array in place, which also makes entry 0 at the
  // end the booking from this test.
  rentBookingsOf(sandbox.world).length = 0 // wherever the wheel stops, the hour is free
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/home/service')
  const top = topPage(page)
  await top.getByText('球类场地').click()
  await top.getByRole('radiogroup', { name: '日期' }).getByRole('radio').nth(3).click()
  await top.getByRole('radio', { name: '羽毛球馆 2号场' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()

  await top.getByText('请选择预约时间').click()
  const start = top.locator('.van-cell', { hasText: '开始时间' })
  await expect(start).toContainText('08:00')
  await start.click()
  await page.waitForTimeout(400) // The sheet accepts taps only after it has stopped moving.
  const hour = top.locator('.van-picker-column').first()
  const { x, y } = (await hour.locator('.van-picker-column__item--selected').boundingBox())!
  const touch = await page.context().newCDPSession(page)
  // Sends raw touches through the DevTools protocol, which needs Chromium. A larger value of up
  // means a smaller y, so 20, 40, 60 drags the wheel upwards to later hours.
  const sendTouch = (type: 'touchStart' | 'touchMove' | 'touchEnd', up = 0) => touch.send('Input.dispatchTouchEvent', {
    type, touchPoints: type === 'touchEnd' ? [] : [{ x: x + 20, y: y + 20 - up }],
  })
  await sendTouch('touchStart')
  for (const up of [20, 40, 60]) await sendTouch('touchMove', up)
  await sendTouch('touchEnd')
  // Comes straight after the finger lifts; a wait here would let the wheel stop and defeat the
  // test.
  await top.getByRole('button', { name: '确定' }).click()
  await expect(start).not.toHaveText(/08:00$/)
  const [chosen] = /\d\d:00/.exec(await start.innerText())!
  await top.getByRole('dialog').getByRole('button', { name: '立即预约' }).click()
  await expect(top.locator('.hours-card').getByText(`日 ${chosen}-`)).toBeVisible()

  await top.getByRole('button', { name: '立即预约' }).last().dblclick()
  await top.getByRole('button', { name: '确认支付 ¥40.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top).toHaveAttribute('data-page', 'pages/car/order')
  await expect(top.locator('article').first()).toContainText('羽毛球馆 2号场')
  expect(rentBookingsOf(sandbox.world)[0]).toMatchObject({ status: '1', startTime: chosen, amount: 40 })
})
