/*
 * Runs the app as if inside WeChat's mini-program and follows payments from the button to the
 * result. The first tests settle a payment with buttons shown on the page. The later ones use
 * simulateReloads, which records what the app asks of the mini-program and answers by loading the
 * app afresh, so whatever the app held in memory is gone. In those, endTrade settles the trade in
 * the sandbox before a success is answered, and the number of trades or calls shows whether
 * something was requested twice.
 */
import type { Page } from '@playwright/test'
import { childcareEnrollmentsOf } from '../sandbox/features/childcare/childcare.ts'
import { endTrade, providerOf, tradesOf } from '../sandbox/ground/payments.ts'
import dayjs from '../src/platform/dayjs.ts'
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test.use({ userAgent: 'Mozilla/5.0 (iPhone) MicroMessenger miniProgram' })

test('in the mini-program an outside page can take a payment, and gets the answer', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await topPage(page).getByText('书法课').click()
  const course = topPage(page).frameLocator('iframe')
  // The button sits in the outside page's frame, while the buttons that settle the payment belong
  // to the app around it. So the result has to travel back into the frame, and a cancelled try
  // must leave the frame able to ask again.
  await course.getByRole('button', { name: '微信支付' }).click()
  await page.getByRole('button', { name: '取消付款' }).click()
  await expect(course.getByText('已取消支付')).toBeVisible()

  await course.getByRole('button', { name: '微信支付' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(course.getByText('报名成功')).toBeVisible()
})

/**
 * Stops once the payment is confirmed in the app, leaving the outcome to the caller. The pattern
 * matches just the start of the label because the amount follows it.
 */
async function recharge(page: Page) {
  await topPage(page).getByPlaceholder('请输入自定义充值金额').fill('260')
  await topPage(page).getByRole('button', { name: '立即充值' }).click()
  await topPage(page).getByRole('button', { name: /^确认支付/ }).click()
}

test('in the mini-program the mall can be closed, a picture saved, and a recharge paid by WeChat', async ({ page, baseURL }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  await topPage(page).getByText('商城', { exact: true }).click()
  await expect(topPage(page).frameLocator('iframe').getByText('赣南脐橙')).toBeVisible()
  await topPage(page).getByLabel('关闭').click()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')

  await page.evaluate(url => void (location.hash = `/pagesSub/webview/commonwebview?url=${encodeURIComponent(url)}`), `${baseURL}/bridge`)
  const site = topPage(page).frameLocator('iframe')
  await site.locator('[data-method="media.saveImage"]').click()
  await expect(page.getByText('长按图片，保存到手机')).toBeVisible()
  await expect(page.locator('.van-image-preview img')).toHaveAttribute('src', /^data:image/)
  // The site hears of success although the user has merely been shown the picture to press and
  // hold. [^]* also crosses line breaks, which a dot wouldn't.
  await expect(site.getByText(/media\.saveImage[^]*"success": true/)).toBeVisible()
  await page.goBack()
  await topPage(page).getByLabel('关闭').click()

  await page.evaluate(() => void (location.hash = '/pagesSub/mime/wallet/wallet'))
  await topPage(page).getByRole('button', { name: '去充值' }).click()
  await recharge(page)
  await page.getByRole('button', { name: '取消付款' }).click()
  await expect(topPage(page).getByText('支付已取消，没有扣款')).toBeVisible()
  await page.goBack()
  await recharge(page)
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(topPage(page).getByText('支付成功')).toBeVisible()
  // Parameters of the mini-program's answer, such as mp_pay_status, must not stay behind in the
  // address.
  await expect(page).not.toHaveURL(/mp_/)
  await page.goBack()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/mime/wallet/wallet')
  // Had the cancelled 260 been credited as well, the balance would be higher and this exact match
  // would fail.
  await expect(topPage(page).getByText('796.00', { exact: true })).toBeVisible()
})

test('in the mini-program a venue and a property fee can be paid by WeChat', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  // Unlike other payments, these send WeChat's login code in the address of the call.
  const payments = [['pagesProperty/venueRent/reservationResult?orderId=3100', '去支付'], ['pagesSub/pfp/pay?houseId=91', '立即缴费']]
  for (const [count, [address, button]] of payments.entries()) {
    await page.goto(`/#/${address}`)
    await topPage(page).getByRole('button', { name: button }).click()
    await topPage(page).getByRole('button', { name: /^确认支付/ }).click()
    await page.getByRole('button', { name: '确认付款' }).click()
    await expect(page.getByText('支付成功')).toBeVisible()
    // Trades pile up in the one sandbox world: one is paid after the first round (count 0) and two
    // after the second.
    expect([...tradesOf(sandbox.world).values()].filter(({ status }) => status === 'paid')).toHaveLength(count + 1)
  }
})

/**
 * Call this before the app is opened, since the init script takes effect in documents loaded
 * afterwards. The recorded calls live in the test process and so outlast the reloads, and the
 * exposed function is there again in each new document.
 */
async function simulateReloads(page: Page) {
  const miniProgramCalls: URLSearchParams[] = []
  await page.exposeFunction('askMiniProgram', (url: string) => void miniProgramCalls.push(new URLSearchParams(url.split('?')[1])))
  await page.addInitScript(() => Object.assign(window, {
    WeixinJSBridge: {
      invoke: (_: string, { arg }: { arg: { url: string } }) =>
        (window as unknown as { askMiniProgram: (url: string) => void }).askMiniProgram(arg.url),
    },
  }))
  async function answer(action: string, given: Record<string, string>) {
    // Looks at the latest call alone. Two calls in a row with the same action would look alike
    // here, but in these tests requestCode and requestPayment take turns.
    await expect.poll(() => miniProgramCalls.at(-1)?.get('action')).toBe(action)
    const call = miniProgramCalls.at(-1)!
    // Returning the request's own id ties the answer to it. The count of calls makes _mp_ts differ
    // between answers: 1 after the first call, 2 after the second.
    const query = new URLSearchParams({ ...given, mp_request_id: call.get('requestId')!, _mp_ts: String(miniProgramCalls.length) })
    // Going to an address that differs in its hash alone wouldn't load a new document. The detour
    // over a blank page forces a real restart of the app.
    await page.goto('about:blank')
    await page.goto(`${call.get('returnUrl')}?${query}`)
  }
  return { miniProgramCalls, answer }
}

for (const [phone, lacksNavigation] of [['a newer phone', false], ['an iPhone before iOS 26.2', true]] as const) {
  test(`if the mini-program reloads the app on ${phone}, a payment continues by itself, and back still works`, async ({ page, sandbox }) => {
    const { answer } = await simulateReloads(page)
    // Hides the Navigation API in each document, reloads included, so the app has to manage its
    // history without it.
    if (lacksNavigation) await page.addInitScript(() => void Object.defineProperty(window, 'navigation', { value: undefined }))
    await signInAs(page, '13800000001')
    await page.goto('/#/pagesSub/mime/wallet/wallet')
    await topPage(page).getByRole('button', { name: '去充值' }).click()
    await recharge(page)
    await answer('requestCode', { mp_code: 'a code' })
    await expect.poll(() => tradesOf(sandbox.world).size).toBe(1)
    providerOf(sandbox.world).reportDelay = 6000
    const cancelCalls: string[] = []
    // Listens from before the success is answered, so that a cancellation sent while the app
    // starts again is caught too. An order that has been paid must not be cancelled.
    page.on('request', request => void (request.url().includes('cancelPending') && cancelCalls.push(request.url())))
    endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()][0], true)
    await answer('requestPayment', { mp_pay_status: 'success' })
    await expect(topPage(page).getByText('支付成功')).toBeVisible()
    expect(cancelCalls).toEqual([])
    await page.goBack()
    await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/mime/wallet/wallet')
  })
}

test('if the mini-program reloads the app, a payment also continues on a page with its own payment methods', async ({ page }) => {
  const { answer } = await simulateReloads(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesOrder/ropertyPayment/index')
  await topPage(page).getByText('3幢1单元1202室').click()
  await topPage(page).getByRole('checkbox').first().click()
  await topPage(page).getByRole('button', { name: '立即缴费' }).click()
  // Two steps in a row have a button with this label, hence the second click.
  await topPage(page).getByRole('button', { name: '立即缴费' }).click()
  await topPage(page).getByRole('radio', { name: '微信支付' }).click()
  await topPage(page).getByRole('button', { name: '立即支付' }).click()
  await answer('requestCode', { mp_code: 'a code' })
  await expect(topPage(page).frameLocator('iframe').getByRole('button', { name: '确认付款' })).toBeVisible()
})

test('if the mini-program reloads the app, an outside page\'s payment is requested once, and the page gets the answer', async ({
  page, sandbox,
}) => {
  const { miniProgramCalls, answer } = await simulateReloads(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await topPage(page).getByText('书法课').click()
  const course = topPage(page).frameLocator('iframe')
  await course.getByRole('button', { name: '微信支付' }).click()
  await answer('requestCode', { mp_code: 'a code' })
  await expect.poll(() => tradesOf(sandbox.world).size).toBe(1)
  endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()][0], true)
  await answer('requestPayment', { mp_pay_status: 'success' })
  await expect(course.getByText('报名成功')).toBeVisible()
  // One call for the code and one for the payment. A third would mean that the reloaded app had
  // asked again.
  expect(miniProgramCalls).toHaveLength(2)
})

test('if the mini-program reloads the app, a partner\'s order can still be paid in the cashier', async ({ page, baseURL, sandbox }) => {
  const { miniProgramCalls, answer } = await simulateReloads(page)
  await signInAs(page, '13800000001')
  await page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(`${baseURL}/bridge`)}`)
  const site = topPage(page).frameLocator('iframe')
  await site.locator('#pay').click()
  await topPage(page).getByRole('button', { name: '确认支付 ¥9.90' }).click()
  // Compares the whole list, so it also proves that no login code was requested for a partner's
  // order.
  await expect.poll(() => miniProgramCalls.map(call => call.get('action'))).toEqual(['requestPayment'])
  endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()][0], true)
  await answer('requestPayment', { mp_pay_status: 'success' })
  await expect(site.locator('#pay')).toBeVisible()
})

test('after a payment that was cancelled in WeChat, the form still shows what the user has chosen, and pays the same order', async ({
  page, sandbox,
}) => {
  const { answer } = await simulateReloads(page)
  await signInAs(page, '13800000001')
  const form = topPage(page)
  const date = dayjs().add(3, 'day').format('YYYY-MM-DD')
  await page.goto(`/#/pagesProperty/venueRent/activityVenue/activityVenueApply?venueId=1&date=${date}`)
  await form.getByRole('button', { name: '小满厅' }).click()
  await form.getByRole('button', { name: '加一小时' }).click()
  await form.getByText('请选择优惠券').click()
  await page.getByRole('dialog').getByRole('radio').nth(1).click()
  const shown = form.locator('.total')
  await expect(shown).toContainText('09:00-11:00')
  await expect(shown.getByRole('button')).toBeEnabled()
  // innerText is read once, without retries. The checks above therefore wait first until the time
  // range has appeared and the button can be pressed.
  const chosen = await shown.innerText()
  // Ends after the code has been answered, so that the caller can let the same steps end in a
  // cancellation or a success.
  async function pay() {
    await form.getByRole('button', { name: '立即预约' }).click()
    await form.getByRole('button', { name: /^确认支付/ }).click()
    await answer('requestCode', { mp_code: 'a code' })
  }
  await pay()
  await answer('requestPayment', { mp_pay_status: 'cancel', mp_pay_msg: '支付已取消' })
  await expect(page.getByText('支付已取消')).toBeVisible()
  // The text was read as innerText, so it's compared the same way; textContent can differ in line
  // breaks and hidden parts.
  await expect(shown).toHaveText(chosen, { useInnerText: true })
  await pay()
  await expect.poll(() => tradesOf(sandbox.world).size).toBe(2)
  const trades = [...tradesOf(sandbox.world).values()]
  // A second try makes a new trade, but for the same order. Map keys keep their insertion order,
  // so index 1 below is the second trade.
  expect(trades[1].payable.orderNo).toBe(trades[0].payable.orderNo)
  endTrade(sandbox.world, [...tradesOf(sandbox.world).keys()][1], true)
  await answer('requestPayment', { mp_pay_status: 'success' })
  await expect(form).toContainText('邻里会客厅 · 小满厅')
})

test('after a cancelled payment for a child\'s place, the form still has the chosen package, until somebody else has paid for it', async ({
  page, sandbox,
}) => {
  const { answer } = await simulateReloads(page)
  await signInAs(page, '13800000001')
  const form = topPage(page)
  await page.goto('/#/pagesChildcare/pages/class?classId=11')
  await form.getByRole('button', { name: '半日托月卡' }).click()
  await form.getByRole('button', { name: '苗苗班' }).click()
  // Changes the package after one has already been chosen. The package id checked further down
  // shows that the later choice is the one that counts.
  await form.getByRole('button', { name: '临时托十次卡' }).click()
  await form.getByRole('button', { name: '下一步' }).click()
  await form.getByPlaceholder('请输入宝宝姓名').fill('李桃子')
  await form.getByText('请选择出生日期').click()
  await form.getByRole('button', { name: '确认' }).click()
  await form.getByPlaceholder('请输入家长姓名').fill('王晓梅')
  await form.getByPlaceholder('请输入手机号').fill('13800000001')
  await form.getByRole('button', { name: '下一步' }).click()
  await form.locator('.van-checkbox__icon').click()
  // Nothing is filled in again between the rounds: the second can succeed only if the reloaded
  // form has restored the package, the names and the step the user was on.
  for (let count = 0; count < 2; count++) {
    await expect(form.getByText('实付：¥888.50')).toBeVisible()
    await form.getByRole('button', { name: '提交并支付' }).click()
    await form.getByRole('button', { name: '确认支付' }).click()
    await answer('requestCode', { mp_code: 'a code' })
    await expect.poll(() => tradesOf(sandbox.world).size).toBe(count + 1)
    await answer('requestPayment', { mp_pay_status: 'cancel', mp_pay_msg: '支付已取消' })
    await expect(page.getByText('支付已取消')).toBeVisible()
  }
  // Two tries have left a single new enrollment, as the next entry already belongs to another
  // child.
  const [enrollment, earlier] = childcareEnrollmentsOf(sandbox.world)
  expect([enrollment.packageId, earlier.babyName]).toEqual(['122', '李果果'])

  // Set directly in the sandbox, so the app hasn't taken part in this payment and can learn of it
  // only by asking. After the reload the saved entries must be dropped, which the empty name
  // shows.
  enrollment.payStatus = '3'
  await page.reload()
  await form.getByRole('button', { name: '下一步' }).click()
  await expect(form.getByPlaceholder('请输入宝宝姓名')).toHaveValue('')
})
