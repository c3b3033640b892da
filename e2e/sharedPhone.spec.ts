/*
 * Checks that what one user began neither shows up for the next user of the same app nor changes
 * anything for them. Two groups of tests hold back calls or answers, sign in another account,
 * release what was held and then look for wrong pages, dialogs, requests or account data. A hold
 * has to be in place before the action that causes the call, and its release has to follow the
 * second sign-in. The last test follows a notification across an expired session instead.
 */
import type { Page } from '@playwright/test'
import { notify } from '../sandbox/ground/phones.ts'
import { enterPassword, expect, topPage, signInAs, test, withoutReminder } from './app.ts'

const expectPage = (page: Page, path: string) => expect(topPage(page)).toHaveAttribute('data-page', path)
/**
 * Changes only the hash, so the document and what the app holds in memory stay. It returns before
 * the new page shows, so callers wait for something on that page.
 */
const goTo = (page: Page, address: string) => page.evaluate(address => (location.hash = address), address)

/**
 * Starts a transfer of points, a repair request and a payment, and leaves each one unfinished. It
 * waits only until the requests go out, not for their answers, so the caller has to hold back
 * these three calls beforehand.
 */
async function beginAll(page: Page) {
  const top = topPage(page)
  // In December the page for points shows a notice about points that expire soon. The test closes it.
  const notice = top.getByRole('dialog').filter({ hasText: '积分即将过期提醒' })
  // Playwright runs this only when the notice is there as it is about to act, so the steps also
  // work in the other months.
  await page.addLocatorHandler(notice, () => notice.getByRole('button', { name: '我知道了' }).click())
  await goTo(page, '/pagesneighborhood/points/index')
  await top.getByRole('tab', { name: '积分转赠' }).click()
  await top.getByPlaceholder('请输入转赠用户的手机号码').fill('13800000003')
  await top.getByPlaceholder('请输入', { exact: true }).fill('50')
  await top.getByPlaceholder('请输入原因').fill('谢谢帮忙')
  await top.getByRole('button', { name: '确认转赠' }).click()
  await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
  const asked = page.waitForRequest('**/getIntegralDetailList')
  await enterPassword(top)
  await asked

  await goTo(page, '/pagespropertyServices/repairRequest/repairRequest')
  await top.getByText('请选择').first().click()
  await top.getByText('门窗五金').click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('请选择', { exact: true }).click()
  await top.locator('.van-popup').filter({ hasText: '选择时间' }).getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder(/请输入问题详情/).fill('厨房窗户关不上')
  const listed = page.waitForRequest('**/userCommunityFeedback/myList*')
  await top.getByRole('button', { name: '提交' }).click()
  await listed

  await goTo(page, '/pagesOrder/card/purchaseCard?couponId=4')
  await top.getByRole('button', { name: '去支付' }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()
  // The question mark must follow directly: "/pay?id=4" matches, "/payment?id=4" doesn't.
  const paid = page.waitForRequest(/\/pay\?/)
  await enterPassword(top)
  await paid
}

/**
 * Returns without waiting for the sign-in, because one of the late answers needs the user to leave
 * at exactly this moment.
 */
async function enterCode(page: Page, phone: string) {
  const top = topPage(page)
  await top.getByPlaceholder('请输入手机号').fill(phone)
  const agreed = top.getByRole('checkbox')
  // A click on a box that is already ticked would take the agreement back.
  if (!await agreed.isChecked()) await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  await top.getByLabel('验证码').fill('1234')
}

async function signIn(page: Page, phone: string) {
  await enterCode(page, phone)
  await expectPage(page, 'pages/home/home')
}

async function signOut(page: Page) {
  await goTo(page, '/pagesSub/mime/setting')
  await topPage(page).getByRole('button', { name: '退出登录' }).click()
  await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
}

test('after another user has signed in, the app shows no page of the previous user, and sends nothing for them', async ({ page }) => {
  test.slow()
  await signInAs(page, '13800000001')
  for (const id of ['1', '2']) await withoutReminder(page, id)
  // Puts pages of the first user into the browser's history, so that the moves at the end have
  // something to bring back.
  await page.goto('/#/pagesSub/address/address')
  await expectPage(page, 'pagesSub/address/address')
  await goTo(page, '/pagesSub/mime/setting')
  await expectPage(page, 'pagesSub/mime/setting')
  await page.goto('/')
  await expectPage(page, 'pages/home/home')

  const delayedCalls: (() => Promise<unknown>)[] = []
  // The handler only stores how to continue, so the request hangs until the test runs the stored
  // function.
  await page.route(/getIntegralDetailList|userCommunityFeedback\/myList|\/pay\?/, route => void delayedCalls.push(() => route.continue()))
  await beginAll(page)
  await signOut(page)
  await expectPage(page, 'pagesSub/login/login')

  // Recording starts after the first user's own requests. The `$` in the pattern counts a new
  // repair request but not the call for its list, whose address goes on with "/myList".
  const sent: string[] = []
  page.on('request', (request) => {
    if (/transferToUser|userCommunityFeedback$|\/pay\?/.test(request.url())) sent.push(request.url())
  })
  await signIn(page, '13800000002')
  // The app may have cancelled some of these calls, and continuing those can fail. `allSettled`
  // still lets the others through.
  await Promise.allSettled(delayedCalls.map(letThrough => letThrough()))
  await page.waitForTimeout(3000) // gives the app time to send something by mistake
  await expect(page.locator('.dialog-host').getByText(/./).filter({ visible: true })).toHaveCount(0)
  expect(sent).toEqual([])

  // Walks through the history in both directions and restarts once. A count of one means that no
  // earlier page lies hidden under the home page.
  for (const move of [page.goForward, page.goBack, page.goForward, page.reload, page.goForward]) {
    await move.call(page)
    await expectPage(page, 'pages/home/home')
    await expect(page.locator('[data-page]')).toHaveCount(1)
  }
})

/** The answers come only after another user has signed in. */
const lateAnswers: [name: string, path: string, begin: (page: Page) => Promise<unknown>][] = [
  ['a sign-in', '**/smsLoginEnc', async (page) => {
    await goTo(page, '/pagesSub/login/login')
    await enterCode(page, '13800000002')
    // Leaves the login page while the answer to the code is still held back.
    await page.goBack()
  }],
  ['a sign-in from the city\'s app', '**/tvrLogin', async (page) => {
    await goTo(page, '/pagesSub/tvr/login?params=%7B%22a%22%3A1%7D')
    await topPage(page).getByRole('button', { name: '返回首页' }).click()
    await expectPage(page, 'pages/home/home')
    // The test signs in right after this step and expects to be on the login page.
    await goTo(page, '/pagesSub/login/login')
  }],
  ['a sign-out', '**/logout', async (page) => {
    await goTo(page, '/pagesSub/login/login')
    await signIn(page, '13800000002')
    await signOut(page)
    await expectPage(page, 'pagesSub/login/login')
    // A second page of the same context shares its storage. It shows that the sign-out already
    // holds although the server's answer hasn't come.
    const next = await page.context().newPage()
    await next.goto('/')
    await expect(topPage(next).getByText('马上登录')).toBeVisible()
    await next.close()
  }],
]

for (const [name, path, begin] of lateAnswers) {
  test(`${name} changes nothing for another user who has signed in before its answer came`, async ({ page }) => {
    for (const id of ['1', '2']) await withoutReminder(page, id)
    await page.goto('/')
    await expectPage(page, 'pages/home/home')
    let answer = () => {}
    const held = new Promise<void>(resolve => (answer = resolve))
    const asked = page.waitForRequest(path)
    // Fetches first and holds afterwards, so the server has dealt with the request and only its
    // answer is late. The handler serves one call: the other user's sign-in can use the same path
    // and would otherwise hang as well.
    await page.route(path, async (route) => {
      const response = await route.fetch()
      await held
      await route.fulfill({ response }).catch(() => {}) // the app may have cancelled the call
    }, { times: 1 })
    await begin(page)
    await asked
    await signIn(page, '13800000001')
    // Leaves the home page, so that a late answer that wrongly leads there can be noticed.
    await goTo(page, '/pagesSub/address/address')
    await expectPage(page, 'pagesSub/address/address')
    answer()
    await page.waitForTimeout(2000) // gives the app time to react by mistake
    await expectPage(page, 'pagesSub/address/address')
    await goTo(page, '/pages/mime/mime')
    await expect(topPage(page).getByText('138****0001')).toBeVisible()
  })
}

test('notifications of the previous user disappear, and the next user can\'t see what they were about', async ({ page, sandbox }) => {
  // In a browser, notifications disappear after 6 s. The test keeps them longer, as a phone does.
  await page.addInitScript(() => {
    // Takes the original function first, since the replacement would otherwise call itself. Only a
    // delay of exactly 6000 ms changes, to ten minutes.
    const { setTimeout } = window
    window.setTimeout = ((run: () => void, ms: number) => setTimeout(run, ms === 6000 ? 600_000 : ms)) as typeof window.setTimeout
  })
  await signInAs(page, '13800000001')
  for (const id of ['1', '2']) await withoutReminder(page, id)
  await page.goto('/#/pagesSub/house/review/review')
  await topPage(page).getByText('赵雨桐').click()
  await expectPage(page, 'pagesSub/house/review/detail')
  const applicant = topPage(page).getByRole('textbox', { name: '认证人' })
  await expect(applicant).toHaveValue('赵雨桐')
  // Drops the "#", because both the notification and `goTo` take the address without it.
  const address = await page.evaluate(() => location.hash.slice(1))
  const notification = page.getByText('赵雨桐申请绑定您的房屋')
  notify(sandbox.world, '1', '房屋审批', '赵雨桐申请绑定您的房屋', address)
  await expect(notification).toBeVisible()

  // The handler reads this variable at each request, so setting it to false ends the expiry at
  // once. Calls without an authorization header go on to the server meanwhile, and the refusal is
  // a code in the body of an ordinary answer.
  let isExpired = true
  await page.route('**/app-api/**', route => isExpired && route.request().headers().authorization
    ? route.fulfill({ json: { code: 401, msg: '登录状态已过期' } })
    : route.fallback())
  await page.evaluate(() => (location.hash = '/pagesSub/house/house'))
  await page.getByRole('button', { name: '去登录' }).click()
  isExpired = false
  await signIn(page, '13800000002')
  await expect(notification).toBeHidden()

  // With the server out of reach, the page could only show details that the app had kept from the
  // previous user.
  await page.route('**/app/userHouseInfo/**', route => route.abort())
  await goTo(page, address)
  await expectPage(page, 'pagesSub/house/review/detail')
  await expect(topPage(page).getByRole('button', { name: '重新加载' })).toBeVisible()
  await expect(applicant).toHaveCount(0)
})
