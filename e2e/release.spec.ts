/*
 * Checks how an open or starting app copes when its files are gone, blocked or out of reach. Some
 * tests rename the files of a copied build with release(); others abort requests by route or take
 * the network away. Where a restart may be needed on the way, reach() repeats the tap until the
 * wanted element shows. The tests let the network fall idle before they break something, so that
 * the failure hits the tap under test and not the first load.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Locator, Page } from '@playwright/test'
import { test as base, expect, topPage, signInAs, withoutReminder } from './app.ts'

/**
 * Gives a test its own copy of the build, because release() renames and rewrites files in place
 * and dist must stay as it is. The code after use() runs when the test has ended.
 */
const test = base.extend({
  outDir: async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'welmo-'))
    cpSync('dist', folder, { recursive: true })
    await use(folder)
    rmSync(folder, { recursive: true })
  },
})

/**
 * Imitates a new release: the same files under a new path, with the old paths gone. For example,
 * assets/a.js becomes newest/a.js, and the scripts, styles and pages that name it are rewritten to
 * match. An app that is already open still asks for the old path.
 */
function release(folder: string) {
  renameSync(join(folder, 'assets'), join(folder, 'newest'))
  // The listing has to follow the rename, or its paths would point into a folder that no longer
  // exists.
  for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(file => /\.(js|css|html)$/.test(file))) {
    writeFileSync(join(folder, file), readFileSync(join(folder, file), 'utf8').replaceAll('assets/', 'newest/'))
  }
}

/** After a release, the user must restart the app in some browsers, with the button "重新打开". */
async function reach(page: Page, entry: Locator, wanted: Locator) {
  const reopen = page.getByRole('button', { name: '重新打开' })
  // Each round does just what the current state calls for. A step that fails, such as a tap on an
  // entry that a restart has removed, ends the round, and toPass starts the next one until 60
  // seconds are over.
  await expect(async () => {
    // The wait for the load event starts before the click, so a fast restart can't slip past it.
    if (await reopen.isVisible()) await Promise.all([page.waitForEvent('load'), reopen.click()])
    if (!await wanted.isVisible()) await entry.click({ timeout: 5000 })
    await expect(wanted).toBeVisible({ timeout: 5000 })
  }).toPass({ timeout: 60_000 })
}

// The second selector skips the placeholder, so the test passes only when the code itself has been
// put in the dialog.
for (const [entry, opened] of [['扫一扫', 'text=相册'], ['个人码', '[role=dialog] .code > :not(.lazy-placeholder)']]) {
  test(`an open app switches to the new release when one of its old files is gone: ${entry}`, async ({ page, outDir }) => {
    await signInAs(page, '13800000001')
    await withoutReminder(page, '1')
    await page.goto('/')
    const button = topPage(page).getByText(entry).first()
    await button.waitFor()
    await page.waitForLoadState('networkidle')
    release(outDir)
    await button.click()
    await reach(page, button, page.locator(opened))
  })
}

test('after an update, a user who is filling in a form decides when the app restarts', async ({ page, outDir }) => {
  await page.goto('/#/pagesSub/login/login')
  const top = topPage(page)
  // Fifteen taps on this text open the form to sign in with a password.
  for (let tap = 0; tap < 15; tap++) await top.getByText('登录后更精彩').dispatchEvent('click')
  const account = top.getByPlaceholder('请输入手机号/账号')
  async function signIn() {
    await account.fill('13800000001')
    await top.getByPlaceholder('请输入密码').fill('Welmo123')
    await top.getByPlaceholder('请输入验证码').fill('13')
    await top.getByRole('button', { name: '登录', exact: true }).click()
  }
  await account.waitFor()
  await page.waitForLoadState('networkidle')
  release(outDir)
  await signIn()
  // This locator serves both dialogs: the first answer puts the restart off and must leave the
  // typed account in place, and the next sign-in must ask again.
  const question = page.getByRole('dialog').filter({ hasText: '应用已更新' })
  await question.getByText('稍后').click()
  await expect(account).toHaveValue('13800000001')
  await top.getByRole('button', { name: '登录', exact: true }).click()
  await Promise.all([page.waitForEvent('load'), question.getByRole('button', { name: '重新打开' }).click()])
})

test('if a page\'s file is gone, the page opens in the new release, its form works, and back leads to the page before', async ({
  page, outDir,
}) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await top.getByText('来访邀请').waitFor()
  await page.waitForLoadState('networkidle')
  release(outDir)
  // Here the tap alone must cause the load; no button to reopen the app is pressed.
  await Promise.all([page.waitForEvent('load'), top.getByText('来访邀请').click()])
  await top.getByPlaceholder('请填写访客姓名').fill('周老师')
  await top.getByRole('button', { name: '完成' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagespropertyServices/visitorInvitation/myInvitation/myInvitation')
  // Exactly one entry shows that the restart didn't make the form send the visitor twice.
  await expect(top.getByText('周老师')).toHaveCount(1)
  await page.goBack()
  await expect(top.getByText('来访邀请')).toBeVisible()
})

test('if the app\'s first file doesn\'t load, the user can try again, and the same page opens', async ({ page }) => {
  // Only the first request is aborted, so the retry gets the file.
  await page.route('**/assets/index-*.js', route => route.abort(), { times: 1 })
  await page.goto('/#/pagesSub/login/login')
  // Jumps to the end of the running animations instead of waiting for them. finish() throws on an
  // endless animation, so none may be running at this point.
  await page.evaluate(() => document.getAnimations().forEach(animation => animation.finish()))
  await page.getByRole('link', { name: '打开失败，点此重试' }).click()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/login/login')
})

test('after a failed preload, the app fetches the file itself, so that Safari can load it later', async ({ page }) => {
  await page.route('**/assets/app-*.js', route => route.abort())
  // The listener is set before the page opens, or the request could be missed. The resource type
  // tells the app's own fetch from a preload or script request for the same file.
  const asked = page.waitForRequest(request => /\/app-.*\.js$/.test(request.url()) && request.resourceType() === 'fetch')
  await page.goto('/')
  await asked
})

test('a page that couldn\'t load without a network opens when the user taps again and the network is back', async ({ page, context }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  const entry = top.getByText('来访邀请')
  await entry.waitFor()
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  await entry.click()
  await expect(page.getByText('加载失败，请检查网络后重试')).toBeVisible()
  await context.setOffline(false)
  await reach(page, entry, page.locator('.page.top[data-page="pagespropertyServices/visitorInvitation/visitorInvitation"]'))
})

test('without a network, an order of the mall doesn\'t open, and the message is in plain words', async ({ page, context }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/car/order')
  await top.getByRole('tab', { name: '商城订单' }).click()
  const entry = top.getByRole('button', { name: '查看详情' }).first()
  await entry.waitFor()
  await page.waitForLoadState('networkidle')
  await context.setOffline(true)
  // Waiting for this console line ties the message on the screen to the failed jump to the order.
  // The wait must begin before the tap.
  const hasFailed = page.waitForEvent('console', line => line.text().includes('跳转商城订单失败'))
  await entry.click()
  await hasFailed
  await expect(page.getByText('加载失败，请检查网络后重试')).toBeVisible()
})

test('the server answers slowly, then the payment page doesn\'t load: it opens at the next try', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/pfp/pay?houseId=91')
  const pay = top.getByRole('button', { name: '立即缴费' })
  await top.getByText('缴费周期').waitFor()
  await page.waitForLoadState('networkidle')
  // The route handlers read these two variables at each request, so setting them later repairs the
  // server without new routes.
  let [delay, isMissing] = [6000, true]
  await page.route('**/payInfo', async (route) => {
    await new Promise(resolve => setTimeout(resolve, delay))
    await route.continue()
  })
  await page.route('**/assets/payment-*', route => isMissing ? route.abort() : route.continue())
  await pay.click()
  await expect(top.getByText('支付处理中...')).toBeVisible()
  // The button must come back after the failure, since the next try taps it again.
  await expect(pay).toBeEnabled()
  delay = 0
  isMissing = false
  await reach(page, pay, page.locator('.page.top[data-page="pagesSub/pay/paymentAllinpayCashier"]'))
})

test('a choice in a vote isn\'t lost when a file of another page doesn\'t load', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  let isMissing = true
  // The lookahead lets files starting with home-screen through and holds the other home- scripts
  // for 3 seconds before they fail. That leaves time to move on to the vote first.
  await page.route(/\/assets\/home-(?!screen).*\.js/, async (route) => {
    if (!isMissing) return route.continue()
    await new Promise(resolve => setTimeout(resolve, 3000))
    await route.abort()
  })
  await page.goto('/')
  const news = top.getByRole('tab', { name: '社区资讯', selected: false })
  await news.click()
  // A change of the hash keeps the document, so the held request goes on while the vote opens.
  await page.evaluate(() => (location.hash = '/pagesProperty/ballotVote/detail?id=5'))
  const choice = top.getByRole('radio', { name: /暂不加装/ })
  await choice.click()
  // Nothing visible marks a restart that doesn't happen, so the test waits well past the 3 seconds
  // of the held request.
  await page.waitForTimeout(8000)
  await expect(choice).toBeChecked()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  isMissing = false
  await page.goBack()
  // After going back, the news tab may offer a reload button or just its tab, and either one will
  // do as the entry.
  await reach(page, top.getByRole('button', { name: '重新加载' }).or(news), top.locator('.tabs-module article:visible').first())
})

test('the app restarts when the user wants it, even if the server answers slowly', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.route(/\/assets\/home-(?!screen).*\.js/, route => route.abort())
  await page.goto('/')
  await top.getByRole('tab', { name: '社区资讯' }).click()
  await top.getByRole('button', { name: '重新加载' }).click()
  const reopen = page.getByRole('button', { name: '重新打开' })
  await reopen.waitFor()
  // Matches the document itself by its bare path, so the restart is slowed while scripts and other
  // files aren't.
  await page.route(({ pathname }) => pathname === '/', async (route) => {
    await new Promise(resolve => setTimeout(resolve, 1500))
    await route.continue()
  })
  await Promise.all([page.waitForEvent('load', { timeout: 20_000 }), reopen.click()])
})
