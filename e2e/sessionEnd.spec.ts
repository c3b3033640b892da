/*
 * Checks that someone whose session ends in the middle of a form can sign in again and finish it,
 * and that a different person who signs in gets nothing of it. Each entry of a table supplies the
 * steps of one form. A shared routine opens the form, ends the session, makes the call that is
 * refused and stops at the login page, where each test decides who signs in. The last three tests
 * reuse the first entry and hold back or abort the getInfo call, so that they can look at the app
 * after the sign-in but before it knows the account.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, expireSession, photo, topPage, signInAs, test, withoutReminder } from './app.ts'

const expectPage = (page: Page, path: string) => expect(topPage(page)).toHaveAttribute('data-page', path)

async function signIn(page: Page, phone: string) {
  const top = topPage(page)
  await top.getByPlaceholder('请输入手机号').fill(phone)
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  // No button follows, because the fourth digit alone has to send the sign-in.
  await top.getByLabel('验证码').fill('1234')
}

/**
 * The steps run in the order `begin`, `tap`, `finish`, `done`. The new sign-in falls between `tap`
 * and `finish`, so `finish` must not fill in anything again: it relies on what the app has kept.
 */
interface Task {
  phone: string
  address: string
  /** Fills in a form. After that the session ends. */
  begin: (top: Locator, page: Page) => Promise<unknown>
  /** Sends the form, or uploads a picture in it. The server refuses this, since the session has ended. */
  tap: (top: Locator) => Promise<unknown>
  /** Sends the form after the new sign-in. One tap must be enough. */
  finish: (top: Locator) => Promise<unknown>
  /**
   * Gets the whole page too, since some results are looked for outside the top page.
   */
  done: (top: Locator, page: Page) => Promise<unknown>
}

const submitRepair = (top: Locator) => top.getByRole('button', { name: '提交' }).click()
const confirmReview = (top: Locator) => top.getByRole('dialog').getByRole('button', { name: '确定' }).click()
const agree = (top: Locator) => top.getByRole('button', { name: '确 认' }).click()
/**
 * Only the start of the label is matched, so an amount after the words doesn't matter.
 */
const confirmPayment = (top: Locator) => top.getByRole('button', { name: /^确认支付/ }).click()

/**
 * The keys end the titles of the tests. The repair request has to stay first, because `repair`
 * below takes the first entry.
 */
const tasks: Record<string, Task> = {
  'a repair request, whose picture uploads by itself': {
    phone: '13800000001', address: '/pagespropertyServices/repairRequest/repairRequest',
    async begin(top) {
      await top.getByText('请选择').first().click()
      await top.getByText('门窗五金').click()
      await top.getByRole('button', { name: '确认' }).click()
      await top.getByPlaceholder('请选择', { exact: true }).click()
      await top.locator('.van-popup').filter({ hasText: '选择时间' }).getByRole('button', { name: '确认' }).click()
      await top.getByPlaceholder(/请输入问题详情/).fill('厨房窗户关不上')
    },
    // Choosing the file starts the upload, so here the refused call is the upload and not the form
    // itself.
    tap: top => top.locator('input[type=file]').setInputFiles(photo),
    async finish(top) {
      // The picture isn't chosen again. One preview without a mask means that the app has repeated
      // the refused upload by itself. Submitting earlier could send the form without its picture.
      await expect(top.locator('.van-uploader__preview')).toHaveCount(1)
      await expect(top.locator('.van-uploader__mask')).toHaveCount(0)
      await submitRepair(top)
    },
    async done(top, page) {
      await expectPage(page, 'pagespropertyServices/repairRequest/repairRecord')
      await expect(top.getByText('门窗五金')).toBeVisible()
    },
  },
  'a review': {
    phone: '13800000001', address: '/pages/car/order',
    async begin(top) {
      await top.getByText('全屋深度保洁').first().click()
      await top.getByRole('button', { name: '评价' }).click()
      await top.getByRole('radio').nth(4).click()
      await top.getByPlaceholder('请输入评价内容').fill('瓷砖缝都刷白了')
    },
    tap: confirmReview,
    finish: confirmReview,
    done: (_top, page) => expect(page.getByText('评论成功')).toBeVisible(),
  },
  'an approval with a file': {
    phone: '13800000005', address: '/wflow/workspace/workspace',
    async begin(top) {
      await top.getByText('请假').first().click()
      await top.getByRole('button', { name: '同意' }).click()
      await top.getByPlaceholder('审批意见').fill('好好休息')
      await top.locator('input[type=file]').first().setInputFiles(photo)
      // The link shows that this upload is complete while the session still works. Otherwise the
      // upload could be refused instead of the approval.
      await expect(top.getByRole('link', { name: 'photo.png' })).toBeVisible()
    },
    tap: agree,
    finish: agree,
    done: (_top, page) => expectPage(page, 'wflow/workspace/workspace'),
  },
  'the payment of a booking': {
    phone: '13800000001', address: '/pagesSub/service/service-list/detail?id=1006',
    async begin(top) {
      await top.getByRole('button', { name: '立即预约' }).click()
      await top.getByText('请选择上门时间').click()
      await top.getByRole('tab', { name: '后天' }).click()
      await top.getByRole('button', { name: '13:00-14:00' }).click()
      await top.getByRole('button', { name: '确定' }).click()
      await top.getByPlaceholder('您可以补充描述需求').fill('请走北门')
      await top.getByRole('button', { name: /^去支付/ }).click()
      // Waiting for this button puts the end of the session between the booking and its payment.
      await top.getByRole('button', { name: /^确认支付/ }).waitFor()
    },
    tap: confirmPayment,
    async finish(top) {
      // Messages about the refused payment must be gone before the second attempt, or they could
      // be mistaken for its result.
      await expect(top.getByText(/登录状态|支付失败/)).toHaveCount(0)
      await confirmPayment(top)
    },
    async done(top, page) {
      await page.getByRole('button', { name: '确认付款' }).click()
      await expect(top.getByText('支付成功')).toBeVisible()
    },
  },
}

/**
 * Leaves the app on the login page with a working server. The caller has to sign in next, as the
 * same user or as another one.
 */
async function meetEnd(page: Page, { phone, address, begin, tap }: Task) {
  await signInAs(page, phone)
  for (const id of ['1', '2', '5']) await withoutReminder(page, id)
  await page.goto(`/#${address}`)
  await begin(topPage(page), page)
  const renew = await expireSession(page)
  await tap(topPage(page))
  await page.getByRole('button', { name: '去登录' }).click()
  await expectPage(page, 'pagesSub/login/login')
  // Runs last, so that the calls made on the way to the login page still meet the ended session.
  renew()
}

for (const [name, task] of Object.entries(tasks)) {
  test(`after the session has ended, the user signs in again and finishes ${name}`, async ({ page }) => {
    test.slow()
    await meetEnd(page, task)
    await signIn(page, task.phone)
    await task.finish(topPage(page))
    await task.done(topPage(page), page)
    // A question left over from the ended session would still lie over the finished task.
    await expect(page.locator('.dialog-host .van-dialog')).toHaveCount(0)
  })
}

const repair = Object.values(tasks)[0]

/**
 * Holds each getInfo call from now on until the returned function runs. Later calls pass at once,
 * because the promise stays resolved.
 */
async function holdAccount(page: Page) {
  let answer = () => {}
  const held = new Promise<void>(resolve => (answer = resolve))
  await page.route('**/getInfo', async (route) => {
    await held
    await route.continue().catch(() => {}) // the app may have started again
  })
  return answer
}

test('the pages of the previous user open only after the app knows who has signed in, and never for another user', async ({ page }) => {
  test.slow()
  await meetEnd(page, repair)
  const top = topPage(page)
  // Notes each change of the top page, so that a page that flashes up briefly is found too.
  // Repeats are skipped: login, login, home becomes login, home. The list lives in this document,
  // so it has to be read before the reload below.
  await page.evaluate(() => {
    const seen = Object.assign(window, { seen: [] as string[] }).seen
    new MutationObserver(() => {
      const path = document.querySelector<HTMLElement>('.page.top')?.dataset.page
      if (path && seen.at(-1) !== path) seen.push(path)
    }).observe(document.body, { subtree: true, childList: true, attributes: true, attributeFilter: ['class'] })
  })
  const answer = await holdAccount(page)
  // Starts to listen before the sign-in, since a request sent earlier than the wait would be
  // missed.
  const asked = page.waitForRequest('**/getInfo')
  await signIn(page, '13800000002')
  await asked
  // Tries four ways out of the login page while the account is unknown: its back button, Escape,
  // the browser's history and a new address.
  await top.locator('.me-back').click()
  await page.keyboard.press('Escape')
  await page.goBack()
  await page.evaluate(() => void (location.hash = '/pagesSub/address/address'))
  // The login page is showing already, so without this pause the next check would pass before a
  // wrong move could happen.
  await page.waitForTimeout(1500)
  await expectPage(page, 'pagesSub/login/login')
  answer()
  await expect(page.getByText('厨房窗户关不上')).toHaveCount(0)
  await expect(page.locator('textarea')).toHaveCount(0)
  expect(await page.evaluate(() => (window as unknown as { seen: string[] }).seen))
    .not.toContain('pagespropertyServices/repairRequest/repairRequest')
  // The methods are taken from the page without their object, so `call` has to give it back to
  // them.
  for (const move of [page.goForward, page.goForward, page.reload]) {
    await move.call(page)
    await expect(top).toBeVisible()
    await expect(page.locator('[data-page^=pagesproperty]')).toHaveCount(0)
  }
})

test('an app that restarts before it knows who has signed in shows nothing of the previous user', async ({ page }) => {
  test.slow()
  await meetEnd(page, repair)
  const answer = await holdAccount(page)
  const asked = page.waitForRequest('**/getInfo')
  await signIn(page, '13800000002')
  await asked
  // The new document starts with the sign-in done but the account still unanswered.
  await page.reload()
  await expectPage(page, 'pages/home/home')
  await page.goBack()
  await page.waitForTimeout(1000)
  await expect(page.locator('[data-page^=pagesproperty]')).toHaveCount(0)
  answer()
  await page.goto('/#/pages/mime/mime')
  await expect(topPage(page).getByText('138****0002')).toBeVisible()
})

test('if the account doesn\'t load after signing in, the user taps to try again, and then finishes the form', async ({ page }) => {
  test.slow()
  await meetEnd(page, repair)
  // Only the first call fails, so the tap on the retry button gets a real answer.
  await page.route('**/getInfo', route => route.abort(), { times: 1 })
  await signIn(page, repair.phone)
  await page.getByRole('button', { name: '重试' }).click()
  await repair.finish(topPage(page))
  await repair.done(topPage(page), page)
})
