/*
 * Follows people as they sign in from the login page, through links and in several tabs, and
 * checks whose account the app shows afterwards. The tests mostly recognise the account by its
 * masked phone number, and many reload or reopen the app to see what it has kept. The tests about
 * links share helpers that combine an expired session with an account that loads late, so that a
 * restart or a departure can fall in between. Other tests set a wrong clock, refuse storage or
 * type a wrong code.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, expireSession, readingTime, topPage, signInAs, test, withoutReminder } from './app.ts'

test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15' })

const expectPage = (page: Page, path: string) => expect(topPage(page)).toHaveAttribute('data-page', path)

/**
 * For the pages that bind a number or set a new password. Their button and the length of the code
 * differ from those of the login page.
 */
async function fillCode(top: Locator, phone: string) {
  await top.getByPlaceholder('请输入手机号').fill(phone)
  await top.getByRole('button', { name: '获取验证码' }).click()
  await top.getByPlaceholder(/验证码/).fill('123456')
}

/**
 * The phone is written as the profile page shows it: 13800000002 becomes 138****0002. Each
 * function starts on the login page and has to end with the user on the home page.
 */
const ways: [name: string, phone: string, signIn: (top: Locator, page: Page) => Promise<unknown>][] = [
  ['an account name and a password', '138****0002', async (top) => {
    // The fields for an account name and a password are used only after fifteen taps on this text.
    for (let tap = 0; tap < 15; tap++) await top.getByText('登录后更精彩').click()
    await top.getByPlaceholder('请输入手机号/账号').fill('13800000002')
    await top.getByPlaceholder('请输入密码').fill('Welmo123')
    await top.getByPlaceholder('请输入验证码').fill('13')
    await top.getByRole('button', { name: '登录', exact: true }).click()
  }],
  ['the phone\'s own number', '138****0001', async (top, page) => {
    await top.getByRole('button', { name: '一键登录' }).click()
    // The agreement is ticked in a dialog here, not on the login page.
    await page.locator('.dialog-host .van-checkbox__icon').click()
    await page.getByRole('button', { name: '本机号码一键登录' }).click()
  }],
  ['Apple and a phone number', '139****0001', async (top, page) => {
    // A successful answer without a token has to lead to the page that binds a phone number. Only
    // one call is answered like this.
    await page.route('**/oneClickLogin', route => route.fulfill({ json: { code: 200, data: { token: null } } }), { times: 1 })
    await top.getByRole('button', { name: 'Apple 登录' }).click()
    await page.getByRole('button', { name: '继续' }).click()
    await expectPage(page, 'pagesSub/login/bindPhone')
    await fillCode(top, '13900000001')
    await top.getByRole('button', { name: '绑定' }).click()
  }],
  ['a new number', '139****0002', async (top, page) => {
    await top.getByPlaceholder('请输入手机号').fill('13900000002')
    await top.locator('.van-checkbox__icon').click()
    await top.getByRole('button', { name: '发送验证码' }).click()
    // The app asks first, because this number has no account yet. Agreeing leads to the
    // registration.
    await page.getByRole('button', { name: '确定' }).click()
    await expectPage(page, 'pagesSub/login/register')
    // The number typed on the login page has to be carried over. The code, however, is requested
    // again on this page.
    await expect(top.getByPlaceholder('请输入手机号')).toHaveValue('13900000002')
    await top.getByRole('button', { name: '获取验证码' }).click()
    await top.getByPlaceholder(/验证码/).fill('123456')
    await top.locator('.van-checkbox__icon').click()
    await top.getByRole('button', { name: '注册' }).click()
  }],
  ['a new password', '138****0002', async (top, page) => {
    // Changing the password has to sign the user in as well, since the test expects the home page
    // right afterwards.
    await page.goto('/#/pagesSub/login/forgetPassword')
    await fillCode(top, '13800000002')
    await top.getByPlaceholder('请输入新密码').fill('Another1')
    await top.getByRole('button', { name: '确认修改' }).click()
  }],
  ['the city\'s app', '138****0002', (_top, page) => page.goto('/#/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D')],
]

for (const [name, phone, signIn] of ways) {
  test(`a user signs in with ${name}, stays signed in after a restart, and signs out`, async ({ page: first, context }) => {
    await first.goto('/#/pagesSub/login/login')
    await signIn(topPage(first), first)
    await expectPage(first, 'pages/home/home')
    // Closing the page and opening another one in the same context acts as a restart: memory is
    // lost, storage stays.
    await first.close()

    const page = await context.newPage()
    const top = topPage(page)
    await page.goto('/#/pages/mime/mime')
    await expect(top.getByText(phone)).toBeVisible()
    await top.getByRole('button', { name: '设置' }).click()
    await top.getByRole('button', { name: '退出登录' }).click()
    await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
    await expectPage(page, 'pagesSub/login/login')
    // Opens a page that needs an account, to show that the sign-out is more than a change of the
    // visible page.
    await page.goto('/#/pagesSub/mime/setting')
    await expect(page.getByText('请先登录')).toBeVisible()
  })
}

test('a guest who opens a shared link and looks around first finds it again after the first sign-in, though the phone\'s clock is wrong', async ({ page }) => {
  // Sets the clock two hours back (2 × 3,600,000 ms). This has to happen before the app loads, so
  // that it never sees the right time.
  await page.clock.install({ time: Date.now() - 2 * 3600_000 })
  const top = topPage(page)
  // Starts from a page that shows the sign-in button, and ends without waiting for the result.
  const signIn = async () => {
    await top.getByRole('button', { name: '马上登录' }).click()
    await top.getByPlaceholder('请输入手机号').fill('13800000001')
    await top.locator('.van-checkbox__icon').click()
    await top.getByRole('button', { name: '发送验证码' }).click()
    await top.getByLabel('验证码').fill('1234')
  }
  await page.goto('/#/pagesneighborhood/usedMarket/detail?id=104&type=1')
  // The guest declines, opens the login page and goes back, which leads to the home page. The
  // address of the link has to outlast this detour.
  await page.getByRole('button', { name: '暂不登录' }).click()
  await top.getByRole('button', { name: '马上登录' }).click()
  await page.goBack()
  await expectPage(page, 'pages/home/home')
  await signIn()
  // The sign-in has to lead to the article of the link instead of the home page.
  await expect(top.getByText('空气炸锅').first()).toBeVisible()
  // One step back must reach the home page, not the login page that was just used.
  await page.goBack()
  await expectPage(page, 'pages/home/home')
})

test('whoever opens a link that can\'t be opened reads why, though other messages follow', async ({ page, context }) => {
  // Without the permission, finding the location fails, which produces the other message that this
  // test needs.
  await context.clearPermissions()
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/pay/paymentResult?status=success')
  await expect(page.getByText('获取定位失败，请检查定位权限').first()).toBeVisible()
  // The explanation has to be visible although the message about the location appeared as well.
  await expect(page.getByText('该页面不能从链接打开')).toBeVisible()
  await page.getByRole('button', { name: '知道了' }).click()
  await expectPage(page, 'pages/home/home')
})

// The second text is code for the getter: `null` gives an app without storage, while
// `undefined.refused` throws each time the app touches it.
for (const [where, storage] of [['a web view without storage', 'null'], ['a browser that refuses storage', 'undefined.refused']]) {
  test(`people sign in and pay in ${where}`, async ({ page }) => {
    // Also makes the browser's locks fail, so the app can't depend on them for signing in or
    // paying.
    await page.addInitScript(`Object.defineProperty(window, 'localStorage', { get: () => ${storage} })
      for (const name of ['request', 'query']) LockManager.prototype[name] = () => Promise.reject(new Error('refused'))`)
    await page.goto('/#/pagesSub/login/login')
    await topPage(page).getByPlaceholder('请输入手机号').fill('13800000001')
    await topPage(page).locator('.van-checkbox__icon').click()
    await topPage(page).getByRole('button', { name: '发送验证码' }).click()
    await topPage(page).getByLabel('验证码').fill('1234')
    await expectPage(page, 'pages/home/home')
    // The session may exist only in memory here, so the address changes inside the running
    // document.
    await page.evaluate(() => void (location.hash = '/pagesSub/mime/wallet/recharge'))
    await topPage(page).getByPlaceholder('请输入自定义充值金额').fill('260')
    await topPage(page).getByRole('button', { name: '立即充值' }).click()
    await topPage(page).getByRole('button', { name: '确认支付 ¥260.00' }).click()
    await expect(page.getByRole('button', { name: '确认付款' })).toBeVisible()
  })
}

// Neither tab is told about the other's actions by the test. The sign-in in one and the sign-out
// in the other both have to be noticed by the app itself.
test('two tabs of a browser share one session', async ({ page: one, context }) => {
  const other = await context.newPage()
  await other.goto('/#/pages/mime/mime')
  await one.goto('/#/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D')
  await expectPage(one, 'pages/home/home')
  // The other tab stood on the profile page as a guest and has to move to the home page on its
  // own.
  await expectPage(other, 'pages/home/home')
  await other.goto('/#/pages/mime/mime')
  await expectPage(other, 'pages/mime/mime')
  await expect(topPage(other).getByText('138****0002')).toBeVisible()

  await other.goto('/#/pagesSub/mime/setting')
  await topPage(other).getByRole('button', { name: '退出登录' }).click()
  await other.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
  await expect(topPage(one).getByText('马上登录')).toBeVisible()
})

test('if the user signs in again in one tab, a form in the other tab stays, and signing out hides it at once', async ({ page, context }) => {
  const other = await context.newPage()
  // Both tabs begin in the same account, so the next sign-in changes the session but not the user.
  for (const opened of [page, other]) {
    await signInAs(opened, '13800000001')
    await withoutReminder(opened, '1')
  }
  await other.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  const text = topPage(other).getByPlaceholder(/请输入问题详情/)
  await text.fill('厨房窗户关不上')
  await page.goto('/#/pagesSub/login/login')
  await topPage(page).getByPlaceholder('请输入手机号').fill('13800000001')
  await topPage(page).locator('.van-checkbox__icon').click()
  await topPage(page).getByRole('button', { name: '发送验证码' }).click()
  // This answer in the other tab shows that it has noticed the sign-in. Without the wait, the
  // checks of the form could pass before the tab reacted.
  const followed = other.waitForResponse('**/getInfo')
  await topPage(page).getByLabel('验证码').fill('1234')
  await followed
  await expectPage(page, 'pages/home/home')
  await expect(other.locator('.start-screen')).toHaveCount(0)
  await expect(text).toHaveValue('厨房窗户关不上')

  // The handler never answers, so a reload of the other tab would hang. The tab therefore has to
  // hide the form itself, before any new document arrives.
  await other.route(({ pathname }) => pathname === '/', () => {}) // the app can't load again
  await page.goto('/#/pagesSub/mime/setting')
  // Started but not awaited yet, because the screen it waits for appears only after the sign-out
  // below. The observer also catches a screen that shows just for a moment.
  const hidden = other.evaluate(() => new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => document.querySelector('.start-screen') && resolve())
    observer.observe(document.body, { subtree: true, childList: true })
  }))
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
  await hidden
})

test('a user who was signed in by a link sees whose account it is, and can sign out', async ({ page }) => {
  await withoutReminder(page, '2')
  await page.goto('/#/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D')
  await expectPage(page, 'pages/home/home')
  await expect(topPage(page).getByText('已登录 138****0002')).toBeVisible()
  // The notice has to survive a restart for as long as the user hasn't answered it.
  await page.reload()
  await topPage(page).getByRole('button', { name: '不是我' }).click()
  await expectPage(page, 'pagesSub/login/login')
  await page.goto('/#/pages/home/home')
  await expect(topPage(page).getByText('马上登录')).toBeVisible()
  await expect(topPage(page).getByText('不是我')).toHaveCount(0)
})

const cityLink = '/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D'

/** Opens the link of the city's app. The account that it signs in to doesn't load until `answer` runs. */
async function openLinkAfterExpiry(page: Page, phone: string) {
  // The order is fixed: sign in, let the session expire, then open the link. When the function
  // returns, the link's sign-in has been answered and the request for its account is waiting.
  await signInAs(page, phone)
  for (const id of ['1', '2']) await withoutReminder(page, id)
  await page.goto('/#/pages/mime/mime')
  // Compares only the last four digits, such as 0001, because the middle of the number is masked.
  await expect(topPage(page).getByText(phone.slice(-4))).toBeVisible()
  const renew = await expireSession(page)
  let answer = () => {}
  const held = new Promise<void>(resolve => (answer = resolve))
  // A second promise works in the other direction: it tells the test that the app has begun to ask
  // for the account.
  let noteLoad = () => {}
  const isLoading = new Promise<void>(resolve => (noteLoad = resolve))
  await page.route('**/tvrLogin', async (route) => {
    // The session stays expired until the link's own call arrives. The hold on getInfo is also
    // added only now, so that it doesn't catch calls made for the previous account.
    renew()
    await page.route('**/getInfo', async (route) => {
      noteLoad()
      await held
      await route.continue().catch(() => {}) // the page may be closed
    })
    await route.fallback()
  })
  await page.evaluate(link => void (location.hash = link), cityLink)
  await isLoading
  return answer
}

test('if the app restarts while a link signs in, the user still sees whose account it is', async ({ page }) => {
  const answer = await openLinkAfterExpiry(page, '13800000001')
  const card = topPage(page).getByText('已登录 138****0002')
  // Returns as soon as the new document begins, so the account is answered while the app is still
  // starting.
  await page.reload({ waitUntil: 'commit' })
  answer()
  await expect(card).toBeVisible()
  // The different query forces a new document. The notice has to be there again, since nobody has
  // closed it.
  await page.goto('/?again')
  await expect(card).toBeVisible()
  await topPage(page).getByRole('button', { name: '知道了' }).click()
  await page.reload()
  // Waits for the content of the home page first, because an empty page would also have no notice.
  await expect(topPage(page).getByText('商城', { exact: true })).toBeVisible()
  await expect(card).toHaveCount(0)
})

test('a link that signs in to the user\'s own account leads back without a question', async ({ page }) => {
  const answer = await openLinkAfterExpiry(page, '13800000002')
  answer()
  // The link belongs to the same user, so the app returns to the page that was open before it.
  await expectPage(page, 'pages/mime/mime')
  await tab(page, '首页').click()
  await expect(topPage(page).getByText('商城', { exact: true })).toBeVisible()
  await expect(topPage(page).getByText('不是我')).toHaveCount(0)
})

/**
 * Leaves the link's page while its sign-in is still under way. Callers have to hold that sign-in
 * back beforehand.
 */
async function declineLink(page: Page) {
  await topPage(page).getByRole('button', { name: '返回首页' }).click()
  await expectPage(page, 'pages/home/home')
}

test('a guest who leaves while a link signs in isn\'t signed in by the late answer', async ({ page }) => {
  let answer = () => {}
  const held = new Promise<void>(resolve => (answer = resolve))
  await page.route('**/tvrLogin', async (route) => {
    // Holds the request itself, so the server signs the guest in only after they have left.
    await held
    await route.continue()
  })
  await page.goto(`/#${cityLink}`)
  await declineLink(page)
  await topPage(page).getByText('日常保洁').first().click()
  await expectPage(page, 'pagesSub/service/service-list/detail')
  // Has to be set up before `answer`, or a fast response could be missed.
  const answered = page.waitForResponse('**/tvrLogin')
  answer()
  await answered
  await page.waitForTimeout(1000) // gives the app time to sign in by mistake
  await expectPage(page, 'pagesSub/service/service-list/detail')
  // The page alone would not show a sign-in that happened silently, so the stored token is checked
  // too.
  expect(await page.evaluate(() => localStorage['App-Token'])).toBeUndefined()
})

test('a user who leaves before the account of a link has loaded stays in their own account', async ({ page }) => {
  const answer = await openLinkAfterExpiry(page, '13800000001')
  await declineLink(page)
  answer()
  // After a restart the app depends on what it stored, so an account taken over by mistake would
  // show up here.
  await page.reload()
  await tab(page, '我的').click()
  await expect(topPage(page).getByText('138****0001')).toBeVisible()
})

test('the app asks before a link signs in to another account', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D')
  await expect(page.getByText('当前已登录 138****0001')).toBeVisible()

  // The protocol takes the time of a touch in seconds since 1970, while the browser gives
  // milliseconds, hence the division. The touch below carries this moment although it is sent at
  // least half a second later, so the app has to judge it by its own time and not by its arrival.
  const appearedAt = await page.evaluate(() => (performance.timeOrigin + performance.now()) / 1000)
  const change = page.getByRole('button', { name: '切换账号' })
  const { x, y, width, height } = (await change.boundingBox())!
  await page.waitForTimeout(500) // until the dialog stands still
  const screen = await page.context().newCDPSession(page)
  // Another app could have made the user tap here before they saw the question.
  const touch = { touchPoints: [{ x: x + width / 2, y: y + height / 2 }], timestamp: appearedAt }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', ...touch })
  // A touch that ends has no points left, so the empty list has to come after the copied values to
  // replace them.
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', ...touch, touchPoints: [] })
  await page.waitForTimeout(500) // gives the app time to switch by mistake
  // The question is still open, which means that the early tap was ignored.
  await expect(change).toBeVisible()

  await page.getByRole('button', { name: '不切换' }).click()
  await expectPage(page, 'pages/home/home')
  await page.goto('/#/pages/mime/mime')
  await expect(topPage(page).getByText('138****0001')).toBeVisible()
})

const tab = (page: Page, name: string) => topPage(page).locator('.tab-bar').getByRole('button', { name })
const questions = (page: Page) => page.locator('.dialog-host .van-dialog')

test('after a session has expired, the app asks once to sign in, and the next user sees no data of the previous one', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  await tab(page, '订单').click()
  await expect(topPage(page).getByText('去支付').first()).toBeVisible()
  // Keeps the first user's orders as text, to be compared with the second user's list at the end.
  const orders = await topPage(page).locator('.page-scroller').innerText()
  await tab(page, '首页').click()

  const renew = await expireSession(page)
  await page.reload()
  await expect(questions(page)).toHaveText(/登录已失效，是否前往登录？/)
  // Several calls can fail while the home page loads. The pause gives each of them the chance to
  // ask again by mistake.
  await page.waitForTimeout(1500) // until the home page has loaded everything
  await page.getByRole('button', { name: '暂不登录' }).click()
  await page.waitForTimeout(1500)
  await expect(questions(page)).toHaveCount(0)

  // Declining counts only for the visit to the home page: opening the orders is a new wish and has
  // to ask again.
  await tab(page, '订单').click()
  await page.getByRole('button', { name: '去登录' }).click()
  await expectPage(page, 'pagesSub/login/login')
  // Going back from the login page must not bring up the question at once, or the user could not
  // leave.
  await page.goBack()
  await page.waitForTimeout(1000)
  await expect(questions(page)).toHaveCount(0)
  await tab(page, '首页').click()
  await page.getByRole('button', { name: '暂不登录' }).click()
  await tab(page, '订单').click()
  await page.getByRole('button', { name: '去登录' }).click()
  await expectPage(page, 'pagesSub/login/login')
  await page.waitForTimeout(1000)
  await expect(questions(page)).toHaveCount(0)

  const top = topPage(page)
  await top.getByPlaceholder('请输入手机号').fill('13800000002')
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  // Typed key by key, as a person would. The wrong code is sent without a button and has to leave
  // the field ready for another try.
  await top.getByLabel('验证码').pressSequentially('4321')
  await expect(page.getByText('验证码错误或已过期')).toBeVisible()
  // The session works again from here on, just before the right code is entered.
  renew()
  // Two digits are typed before the suggested code arrives in one piece. If the app merely
  // appended and cut to four digits, 12 and 1234 would give 1212, so the suggestion has to replace
  // them.
  await page.keyboard.type('12')
  // The keyboard suggests the code of the message.
  await page.keyboard.insertText('1234')
  // The orders were opened before the login page, so the sign-in leads there. A single page means
  // that none of the previous user's pages lies beneath.
  await expectPage(page, 'pages/car/order')
  await expect(page.locator('[data-page]')).toHaveCount(1)
  expect(await top.locator('.page-scroller').innerText()).not.toBe(orders)
})

test('a link that signs in another user closes the pages of the previous user', async ({ page }) => {
  await signInAs(page, '13800000001')
  for (const id of ['1', '2']) await withoutReminder(page, id)
  await page.goto('/')
  await tab(page, '订单').click()
  await expect(topPage(page).getByText('去支付').first()).toBeVisible()
  await page.evaluate(() => (location.hash = '/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D'))
  await expect(page.getByText('当前已登录 138****0001')).toBeVisible()
  // The app ignores a tap that comes too soon after the question appears, as the test with the
  // early touch shows.
  await page.waitForTimeout(readingTime)
  await page.getByRole('button', { name: '切换账号' }).click()
  await expectPage(page, 'pages/home/home')
  await expect(page.locator('[data-page]')).toHaveCount(1)

  const renew = await expireSession(page)
  // Renews the session only when the link's call comes in, so that the reload below still meets an
  // expired one.
  await page.route('**/tvrLogin', (route) => {
    renew()
    return route.fallback()
  })
  await page.reload()
  await expect(questions(page)).toHaveText(/登录已失效，是否前往登录？/)
  const signedIn = page.waitForResponse('**/tvrLogin')
  // The link is opened while the question about the lost session is showing. Once it has signed
  // the user in, that question must disappear and not return.
  await page.evaluate(() => (location.hash = '/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D'))
  await signedIn
  await expectPage(page, 'pages/home/home')
  await page.waitForTimeout(1500)
  await expect(questions(page)).toHaveCount(0)
})

test('if a phone with a wrong clock reloads the login page while the user reads the code, they can still enter it, and then see the page they wanted', async ({ page }) => {
  // This time the clock is two hours ahead. A countdown that compared its own time with the
  // server's would be far off.
  await page.clock.install({ time: Date.now() + 2 * 3600_000 })
  await page.goto('/')
  await page.evaluate(() => void (location.hash = '/pagesSub/mime/coupon/coupon'))
  await page.getByRole('button', { name: '去登录' }).click()
  await topPage(page).getByPlaceholder('请输入手机号').fill('13800000002')
  await topPage(page).locator('.van-checkbox__icon').click()
  await topPage(page).getByRole('button', { name: '发送验证码' }).click()
  // The masked number shows that the code has been sent, so the reload falls into the time in
  // which the user reads it.
  await expect(topPage(page).getByText('138 **** 0002')).toBeVisible()
  await page.reload()
  // Matches 10s to 59s. The countdown has to go on after the reload: 60s would be a new start, and
  // a larger number would come from the wrong clock.
  await expect(topPage(page).getByText(/^[1-5]\ds$/)).toBeVisible()
  await topPage(page).getByLabel('验证码').fill('1234')
  // The coupons were wanted before the login page, and this wish has to outlast the reload as
  // well.
  await expectPage(page, 'pagesSub/mime/coupon/coupon')
  // What the app stored to get over the reload has to be removed once the sign-in is complete.
  expect(await page.evaluate(() => Object.keys(localStorage).filter(key => key.includes('kept:')))).toEqual([])
})
