/*
 * Drives the app in a browser and checks what each entry of the browser's history leads to, from
 * plain reloads to dialogs, lost entries and typed addresses. The tests sign in before the first
 * `goto`, then use the browser's buttons or edit the history directly, and read the result from
 * `data-page`, the address and `history.state`. Faked browser properties and requests that are
 * held back produce situations that a quick desktop run would not meet. The last test walks
 * through the app's routes inside one document, so each page has to be left before the next one
 * opens.
 */
import { addStaffMenus } from '../sandbox/ground/mine.ts'
import { tokenOf } from '../sandbox/world.ts'
import { allRoutes, tabBar } from '../src/routes.ts'
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

test('the app opens, and pages, tabs, reload and the browser\'s buttons behave as on a phone', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/')
  const top = topPage(page)
  await top.getByRole('button', { name: '立即签到' }).click()
  await top.locator('.van-popup__close-icon').click()
  // The first tab comes last, so that its click has to lead back from another tab.
  for (const { text, path } of [...tabBar.slice(1), tabBar[0]]) {
    await top.locator('.tab-bar').getByText(text).click()
    await expect(top).toHaveAttribute('data-page', path)
  }

  await page.goto('/#/pagesSub/healthdiet/healthdiet')
  await top.getByText('早餐吃好的三个标准').click()
  await expect(top.getByText(/有主食、有蛋白质/)).toBeVisible()
  // Read once before and once after the reload: a reload has to leave this value of the entry as
  // it was.
  const visits = () => page.evaluate(() => history.state.visits)
  const before = await visits()
  await page.reload()
  await expect(top.getByText(/有主食、有蛋白质/)).toBeVisible()
  expect(await visits()).toEqual(before)
  await page.goBack()
  await expect(top.getByText('立冬进补，先暖脾胃')).toBeVisible()
  await page.goForward()
  await expect(top.getByText(/有主食、有蛋白质/)).toBeVisible()
  await top.getByRole('button', { name: '返回' }).click()
  await expect(top.getByText('立冬进补，先暖脾胃')).toBeVisible()
})

test('if another user has signed in, reload and forward open the home page, not the earlier user\'s pages', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await withoutReminder(page, '2')
  await page.goto('/')
  const top = topPage(page)
  const expectPage = (path: string) => expect(top).toHaveAttribute('data-page', path)
  await expectPage('pages/home/home')
  // After the loop the history holds home, setting, about. Going back once leaves "about" ahead,
  // which is the entry of the earlier user that `goForward` reaches below.
  for (const path of ['pagesSub/mime/setting', 'pagesSub/mime/about']) {
    await page.evaluate(path => (location.hash = `/${path}`), path)
    await expectPage(path)
  }
  await page.goBack()
  await expectPage('pagesSub/mime/setting')
  // A document gets no `storage` event for its own writes, so this write doesn't announce the new
  // user to the app.
  await page.evaluate(token => (localStorage['App-Token'] = JSON.stringify(token)), tokenOf('13800000002'))
  // These are functions and not promises, so each move starts only after the checks of the one
  // before. The address is checked too, because home could be on the screen while the address
  // still names the earlier user's page.
  for (const move of [() => page.reload(), () => page.goForward(), () => page.reload()]) {
    await move()
    await expectPage('pages/home/home')
    await expect(page).toHaveURL(/#\/pages\/home\/home$/)
  }
})

test('if a reload has lost entries of the browser\'s history, the app still opens, and back still works', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const top = topPage(page)
  const home = 'pages/home/home'
  const about = 'pagesSub/mime/about'
  await expect(top).toHaveAttribute('data-page', home)
  // `replaceState` changes only the data of the current entry and adds none. In the second case
  // the stack claims that home lies below "about", though nobody has gone from one to the other,
  // and the address still names home. After the reload the app must follow the stack and show its
  // last page, and back must then show home.
  for (const [shows, entry] of [[home, { spare: 1 }], [about, { stack: [`/${home}`, `/${about}`] }]] as const) {
    await page.evaluate(entry => history.replaceState({ ...history.state, ...entry }, ''), entry)
    await page.reload()
    await expect(top).toHaveAttribute('data-page', shows)
  }
  await page.goBack()
  await expect(top).toHaveAttribute('data-page', home)
})

test('back closes the dialogs over a tab one after the other, and then leaves the app', async ({ page }) => {
  await signInAs(page, '13800000001')
  let answer = () => {}
  // The executor runs at once, so from here on `answer` is the function that resolves the promise.
  // The empty function above only gives the variable a value and a type.
  const isAnswered = new Promise<void>(resolve => (answer = resolve))
  // The list with the sign-in days waits until `answer()` is called. The promise stays resolved
  // after that, so the requests that follow the reloads below go through without delay.
  await page.route('**/integerSignActivity/list*', route => isAnswered.then(() => route.continue()))
  await page.goto('/')
  const top = topPage(page)
  // Locators search only when they are used, so they can be made before the dialogs exist.
  const [reminder, code] = ['签到提醒', '个人二维码'].map(text => top.getByRole('dialog').filter({ hasText: text }))
  const scanner = page.getByRole('dialog', { name: '扫一扫' })
  await top.getByText('个人码').first().click()
  await code.waitFor()
  answer()
  // `toBeHidden` passes immediately if the reminder isn't there yet. The pause gives it time to
  // appear over the open code, which would be the mistake. It has to wait until back has closed
  // the code.
  await page.waitForTimeout(1500)
  await expect(reminder).toBeHidden()
  await page.goBack()
  await reminder.waitFor()
  await expect(code).toBeHidden()
  await page.goBack()
  await expect(reminder).toBeHidden()
  // The scanner comes twice, so that it also opens after another dialog has used the history. If a
  // reload left a dialog's entry behind, the single `goBack` would not match the dialog opened
  // afterwards.
  for (const [entry, opened] of [['扫一扫', scanner], ['个人码', code], ['扫一扫', scanner]] as const) {
    await top.getByText(entry).first().click()
    await opened.waitFor()
    await page.reload() // the reload closes the dialog and removes its history entry
    await top.getByText(entry).first().click()
    await opened.waitFor()
    await page.goBack()
    await expect(opened).toBeHidden()
  }
  // A handler that does nothing leaves the request open for ever. Scripts that are not loaded yet
  // never arrive from here on, so the next page can't get past its loading sign.
  await page.route('**/*.js', () => {})
  await top.getByRole('button', { name: /搜索/ }).or(top.getByText('物业缴费', { exact: true })).first().click()
  const loadingSign = page.locator('.slow')
  await loadingSign.waitFor()
  // Back has to cancel the loading without leaving home. Only the next press may leave the app,
  // for the blank page on which the browser tab began.
  await page.goBack()
  await expect(loadingSign).toBeHidden()
  await expect(top).toHaveAttribute('data-page', 'pages/home/home')
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('an iPhone\'s back button skips a dialog that has opened by itself, but after the first tap it closes dialogs', async ({ page }) => {
  // Runs before the page's own scripts, so the app sees an iPhone without a tap from the start.
  // The listener sits on the window in the capture phase, so `isActive` is already true when a
  // button's click handler opens a dialog. It then stays true.
  await page.addInitScript(() => {
    const userActivation = { isActive: false }
    Object.defineProperties(navigator, { userAgent: { value: 'iPhone' }, userActivation: { value: userActivation } })
    addEventListener('click', () => (userActivation.isActive = true), { capture: true })
  })
  await signInAs(page, '13800000001')
  await page.goto('/')
  const isSkipped = () => page.evaluate(() => history.state.isUnasked)
  const checkIn = topPage(page).getByRole('button', { name: '立即签到' })
  await checkIn.waitFor()
  // Polled, because the dialog can be visible a moment before its history entry is marked. After
  // the tap the mark must already be right when the success shows.
  await expect.poll(isSkipped).toBe(true)
  await checkIn.click()
  const success = topPage(page).getByRole('dialog').filter({ hasText: '签到成功' })
  await success.waitFor()
  expect(await isSkipped()).toBe(false)
  await page.goBack()
  await expect(success).toBeHidden()
  // One press closes the success and the next leaves the app, so no entry of the reminder is in
  // the way.
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('before the first tap, an Android phone\'s back button closes a dialog that has opened by itself, not the app', async ({ page }) => {
  // `hasBeenActive` stays false even after the key press. The capture listener stops the key at
  // the window before listeners further down can get it, so a key handler on an element can't be
  // what closes the dialog.
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'userActivation', { value: { hasBeenActive: false } })
    addEventListener('keydown', event => event.stopImmediatePropagation(), { capture: true })
  })
  await signInAs(page, '13800000001')
  await page.goto('/')
  const reminder = topPage(page).getByRole('dialog').filter({ hasText: '签到提醒' })
  await reminder.waitFor()
  await page.keyboard.press('Escape')
  await expect(reminder).toBeHidden()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
})

test('if the app starts on a page that waits for the account, the user can open the home page instead', async ({ page }) => {
  await signInAs(page, '13800000001')
  // The account never arrives, so the page would wait for ever, and the button must work without
  // that answer.
  await page.route('**/getInfo*', () => {})
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  await page.getByRole('button', { name: '先去首页' }).click()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pages/home/home')
})

// Each pair has the typed address and the page that must show in the end. An unknown address falls
// back to the page that was loading, a known one replaces it.
for (const [typed, opened] of [
  ['/nowhere', 'pagespropertyServices/repairRequest/repairRequest'], ['/pages/mime/mime', 'pages/mime/mime'],
]) {
  test(`if the user types the address ${typed} while the first page is loading, the app still shows a page`, async ({ page }) => {
    await signInAs(page, '13800000001')
    let answer = () => {}
    const isAnswered = new Promise<void>(resolve => (answer = resolve))
    // `fallback` hands the request on to handlers that were registered earlier, where `continue`
    // would pass them by.
    await page.route('**/getInfo*', route => isAnswered.then(() => route.fallback()))
    await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
    // The two pauses put the typed address in the middle of the loading: after the app has asked
    // for the account, and well before the answer.
    await page.waitForTimeout(500)
    await page.evaluate(typed => (location.hash = typed), typed)
    await page.waitForTimeout(500)
    answer()
    await expect(topPage(page)).toHaveAttribute('data-page', opened)
    await expect(page.locator('[data-page]')).toHaveCount(1)
    await expect(page).toHaveURL(new RegExp(`#/${opened}$`))
    expect(await page.evaluate(() => history.state.stack), 'no other page is open below').toHaveLength(1)
  })
}

test('every route opens its page without an error, even if a link adds values that the page doesn\'t expect', async ({ page, sandbox }) => {
  // Triples the time limit, since hundreds of pages open one after the other.
  test.slow()
  // Some pages open only for staff, others only for residents. This user is both.
  Object.assign(sandbox.world.users.find(({ phonenumber }) => phonenumber === '13800000001')!, { role: 'property' })
  addStaffMenus(sandbox.world, 'property', [['订单管理', 'receipt', '/pagesOrder/chargeOrder/orderManage']])
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.message))
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  // Some pages need a community. The home page finds it by the phone's position.
  await topPage(page).getByRole('button', { name: '江畔云庭' }).waitFor()
  const paths = allRoutes().filter(route => !route.tab).map(route => route.path)
  const closedToLinks = allRoutes().filter(route => route.onlyFrom).map(route => route.path)
  // The whole walk runs in the browser in one call, because a round trip for each check would be
  // slow and could miss pages that show only briefly.
  const missing = await page.evaluate(async ({ paths, closedToLinks }) => {
    const shown = () => document.querySelector('.page.top')?.getAttribute('data-page')
    // All pages that were shown, even those that closed immediately because they had no data.
    const seen = new Set<string | null | undefined>()
    new MutationObserver(() => void seen.add(shown())).observe(document.body, { subtree: true, childList: true, attributes: true })
    // A page on the screen counts only when the address is exactly its path, so the values added
    // to a link must have gone from it. A page that has already closed counts if the observer saw
    // it.
    const isThere = (path: string) => shown() === path ? location.hash === `#/${path}` : seen.has(path)
    const hasOpened = async (path: string, checks: number) => {
      seen.clear()
      // The checks are at least 4 ms apart, so 5000 of them wait 20 seconds or more and 500 wait 2
      // seconds or more.
      for (let check = 0; check < checks && !isThere(path); check++) await new Promise(resolve => setTimeout(resolve, 4))
      return isThere(path)
    }
    /** Opens a page that links can't open, by adding the page to the history. */
    const goTo = (path: string) => {
      // `pushState` fires no `popstate`, so the event is sent by hand to make the app read the new
      // stack.
      history.pushState({ stack: ['/pages/home/home', `/${path}`] }, '', `#/${path}`)
      dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
    }
    const missing: string[] = []
    for (const path of paths) {
      if (closedToLinks.includes(path)) goTo(path)
      else location.hash = `/${path}?amount=999&paid=1&info=%7B%7D`
      if (!await hasOpened(path, 5000)) missing.push(path)
      await new Promise(resolve => setTimeout(resolve, 20))
      // A page that closed by itself has already used up its entry, and another back would go too
      // far.
      if (shown() === path) history.back()
      // The first press of back may only close a message of the page.
      for (let press = 0; press < 3 && !await hasOpened('pages/home/home', 500); press++) history.back()
    }
    return missing
  }, { paths, closedToLinks })
  // An empty or short list of routes would let the checks below pass without proving anything.
  expect(paths.length).toBeGreaterThan(300)
  expect(missing).toEqual([])
  expect(errors).toEqual([])
})
