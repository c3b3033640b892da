/*
 * These tests cover the home page from the first sign-in to the end of its list. Several start the
 * app twice, because the first start leaves data behind that the second may use before the server
 * answers. Routes delay, hold or abort requests to show what the page can do without an answer.
 * Waits for requests and responses are set up before the step that causes them.
 */
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test('a new visitor signs in, sees the home page, changes the community and opens a service', async ({ page }) => {
  await page.goto('/')
  const top = topPage(page)
  await top.getByRole('button', { name: '马上登录' }).click()
  await top.getByPlaceholder('请输入手机号').fill('13800000001')
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  // No button is pressed after this, so the fourth digit alone has to complete the sign-in.
  await top.getByLabel('验证码').fill('1234')

  await expect(top.getByRole('button', { name: '江畔云庭' })).toBeVisible()
  await expect(top.getByText('家政保洁')).toBeVisible()
  await top.getByRole('button', { name: '立即签到' }).click()
  // The popup has to go before the buttons behind it can be clicked.
  await top.locator('.van-popup__close-icon').click()

  await top.getByRole('button', { name: '江畔云庭' }).click()
  await top.locator('article').filter({ hasText: '金桂花园' }).click()
  await expect(top.getByRole('button', { name: '金桂花园' })).toBeVisible()
  await expect(top.getByAltText('欢迎来到金桂花园')).toBeVisible()

  const card = top.locator('.service-waterfall article').first()
  // The name is read before the click, since the test doesn't fix which service comes first and
  // needs it to recognise the page that opens.
  const name = await card.getByRole('heading').innerText()
  await card.getByRole('heading').click()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/service/service-list/detail')
  await expect(top.getByText(name).first()).toBeVisible()
})

test('the home page sends no call twice; from the second start on, calls begin before the app\'s code has loaded', async ({ page }) => {
  await signInAs(page, '13800000001')
  const calls: string[] = []
  // A navigation empties the list, so it holds the calls of the latest start alone.
  page.on('request', (request) => {
    // A busy machine may still send calls of the first start just before the second one.
    if (request.isNavigationRequest()) calls.length = 0
    else if (request.url().includes('/app-api/')) calls.push(request.url())
  })
  // The wait for the request is created before the start so that an early call isn't missed.
  // Waiting for a quiet network at the end lets late repeated calls be counted too.
  const openHome = async (start: () => Promise<unknown>) => {
    const lastCall = page.waitForRequest(/selectCommunityListsByLatLng/)
    await start()
    await lastCall
    await expect(topPage(page).getByText(/您有\d+条未读消息/)).toBeVisible()
    await expect(topPage(page).getByText('家政保洁')).toBeVisible()
    await page.waitForLoadState('networkidle')
  }
  await openHome(() => page.goto('/'))
  const accountCall = page.waitForRequest('**/getInfo')
  // The app's code is held back until the account is requested. If that request came from the held
  // code itself, neither would ever happen and the test would time out.
  await page.route('**/assets/app-*.js', route => accountCall.then(() => route.continue()))
  await openHome(() => page.reload())
  // The set drops repeated addresses, so the two lists are equal only if no address occurs twice.
  // Addresses are compared in full, including their parameters.
  expect(calls).toEqual([...new Set(calls)])
})

test('from the second start on, the home page shows before the server answers, except for the messages', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  const top = topPage(page)
  const message = top.getByText('服务订单已接单')
  const service = top.locator('.service-waterfall article').first()
  // The first start has real answers and must finish, so that the app has something to show at the
  // second.
  await page.goto('/')
  for (const part of [message, service]) await expect(part).toBeVisible()
  await page.waitForLoadState('networkidle')

  let answer = () => {}
  // The promise's function runs at once, so answer is the real resolver before the route can use
  // it.
  const isAnswered = new Promise<void>(resolve => (answer = resolve))
  // From here on each call to the server waits until answer() is called.
  await page.route('**/app-api/**', route => isAnswered.then(() => route.continue()))
  await page.reload()
  await expect(top.getByAltText('年末焕新大扫除')).toBeVisible()
  await top.getByRole('button', { name: '家政保洁' }).click()
  await expect(top.getByRole('dialog').getByText('日常保洁')).toBeVisible()
  // Saved services may be shown again, but a message must not appear before the server has
  // confirmed it.
  await expect(message).toBeHidden()
  await expect(service).toBeAttached()
  await page.goBack()
  await top.getByRole('button', { name: '物业', exact: true }).click()
  await expect(top.getByRole('button', { name: '物业报修' })).toBeVisible()
  await page.goBack()
  // This releases the held calls, and now the message has to arrive.
  answer()
  await expect(message).toBeAttached()
})

test('a call for help uses the latest number, and the property\'s pages open though the account can\'t be loaded', async ({
  page, sandbox,
}) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  const top = topPage(page)
  // The dialog is found by the number in its name, so a wrong number fails here. Cancelling closes
  // it for the next call.
  const expectCall = async (number: string) => {
    await top.getByRole('button', { name: '一键呼叫' }).click()
    await page.getByRole('dialog', { name: number }).getByRole('button', { name: '取消' }).click()
  }
  await page.goto('/')
  await expectCall('057186660110')
  // The number is stored with a hyphen, but the dialog must show it without: 0571-86660220 becomes
  // 057186660220.
  for (const house of sandbox.world.houses) house.emergencyPhone = '0571-86660220'
  const account = page.waitForResponse('**/getInfo')
  await page.reload()
  // Without this wait the button could still use the number saved at the first start.
  await account
  await expectCall('057186660220')

  // The account now fails to load, so the new number must come from what the app kept from the
  // last successful start.
  await page.route('**/getInfo', route => route.abort())
  await page.reload()
  await expectCall('057186660220')
  await top.getByRole('button', { name: '物业', exact: true }).click()
  for (const name of ['服务电话', '来访邀请']) {
    await top.getByRole('button', { name }).click()
    await expect(top.locator('.van-nav-bar__title')).toHaveText(name)
    await page.goBack()
  }
})

test('a short loss of the network doesn\'t scroll the page', async ({ page, context }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const cards = topPage(page).locator('.service-waterfall article')
  await cards.last().scrollIntoViewIfNeeded()
  await page.waitForLoadState('networkidle')
  // The list scrolls inside its own element, so the window's scroll position would tell nothing.
  const scrollPosition = () => topPage(page).locator('.page-scroller').evaluate(({ scrollTop }) => scrollTop)
  const before = await scrollPosition()
  await context.setOffline(true)
  await context.setOffline(false)
  // The notice shows that the app has noticed the break and refreshed. Comparing the position
  // earlier could miss a jump caused by the refresh.
  await expect(page.getByText('网络已恢复，首页已刷新')).toBeVisible()
  await page.waitForLoadState('networkidle')
  expect(await scrollPosition()).toBe(before)
})

test('far down in a list, a button leads back to the top', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const button = topPage(page).getByRole('button', { name: '回到顶部' })
  // The list may grow while it is scrolled, so the test scrolls to the last card again until the
  // button is fully in view.
  await expect(async () => {
    await topPage(page).locator('.service-waterfall article').last().scrollIntoViewIfNeeded()
    await expect(button).toBeInViewport({ ratio: 1, timeout: 1000 })
  }).toPass()
  // At the very end the closing text must lie wholly above the button: its y plus its height may
  // not exceed the button's y. Each try scrolls to the current end and gives up quickly, because
  // newly loaded cards move the end further down. A missing box throws, which just leads to the
  // next try.
  await expect(async () => {
    await topPage(page).locator('.page-scroller').evaluate(scroller => scroller.scrollTo(0, scroller.scrollHeight))
    const end = await topPage(page).getByText('没有更多了').boundingBox({ timeout: 50 })
    expect(end!.y + end!.height).toBeLessThanOrEqual((await button.boundingBox())!.y)
  }).toPass({ intervals: [50] })
  await button.click()
  // Scrolling back may take a moment, so the position is polled until it is 0.
  await expect.poll(() => topPage(page).locator('.page-scroller').evaluate(({ scrollTop }) => scrollTop)).toBe(0)
})
