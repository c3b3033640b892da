/*
 * Gives the specs a `test` whose fixtures start a server with a fresh sandbox for each test, and
 * helpers that act as a user or a phone. `baseURL` serves the build in `outDir` together with the
 * `sandbox` that the test can read and change. `context` fails a test whose page broke the Content
 * Security Policy, and `page` slows taps down to a pace that the app accepts. Helpers that
 * register scripts or routes must run before the page load or call that they are meant to affect.
 */
import { test as base, expect, type Browser, type Locator, type Page } from '@playwright/test'
import type { AddressInfo } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { preview } from 'vite'
import { createSandbox, sandboxPlugin } from '../sandbox/index.ts'
import { tokenOf } from '../sandbox/world.ts'
import dayjs from '../src/platform/dayjs.ts'

/** In ms. The app may ignore faster taps. */
const tapInterval = 620
/** In ms, from when pages and popups stand still. The app may ignore faster taps on what has just appeared. */
const reactionTime = 150
/**
 * In ms. It is also the least pause before `page.goBack`.
 */
export const readingTime = 800

export const test = base.extend<{ sandbox: ReturnType<typeof createSandbox>, outDir: string }>({
  // Each test gets its own sandbox, so what one test books or deletes can't show up in another.
  sandbox: async ({}, use) => use(createSandbox()),
  outDir: 'dist',
  baseURL: async ({ sandbox, outDir }, use) => {
    // Port 0 lets the system pick a free port, so servers of parallel tests don't collide. The
    // real port is read once the server listens.
    const server = await preview({
      configFile: false, build: { outDir }, plugins: [sandboxPlugin(sandbox)], preview: { port: 0 }, logLevel: 'error',
    })
    await use(`http://localhost:${(server.httpServer.address() as AddressInfo).port}`)
    await server.close()
  },
  context: async ({ context, browser }, use) => {
    const blocked: string[] = []
    // Listens to the built-in context alone. Pages that a test opens with `browser.newPage` have
    // their own context, and their messages aren't counted.
    context.on('console', line => line.text().includes('Content Security Policy') && blocked.push(line.text()))
    await use(context)
    for (const each of browser.contexts()) {
      // The app may still make calls that the test answers, and these answers would fail once the page is closed.
      for (const routed of [each, ...each.pages()]) await routed.unrouteAll({ behavior: 'ignoreErrors' })
      // Playwright closes the built-in context itself.
      if (each !== context) await each.close()
    }
    expect(blocked, 'blocked by the start page\'s Content Security Policy').toEqual([])
  },
  page: async ({ page }, use) => {
    // Shared by all the wrapped actions of this page, so a tap also keeps its distance from a
    // preceding reload or step back.
    let lastEnd = 0
    const withPause = <Args extends unknown[], Result>(run: (this: unknown, ...args: Args) => Promise<Result>, minimum = reactionTime) =>
      async function (this: unknown, ...args: Args) {
        // If the last action ended 200 ms ago, this waits 620 - 200 = 420 ms. If it ended 1000 ms
        // ago, the difference is negative and `minimum` applies.
        await setTimeout(Math.max(minimum, lastEnd + tapInterval - Date.now()))
        const result = await run.apply(this, args)
        lastEnd = Date.now()
        return result
      }
    // The methods are replaced on the prototype, so locators of other pages, such as a second
    // phone's, are slowed down too.
    const locator = Object.getPrototypeOf(page.locator('body')) as Locator
    const { click, dblclick } = locator
    const clickAfterPause = withPause(click)
    const clickOnceReady = async function (this: Locator, options?: Parameters<typeof click>[0]) {
      // `first()` keeps this wait from failing on several matches. The click itself still refuses
      // them.
      await this.first().waitFor()
      // The pause comes after this wait, so that `reactionTime` counts from the moment when
      // nothing moves any more.
      await this.page().waitForFunction(() => !document.querySelector('.shield, .van-popup[class*="-active"]'))
      await clickAfterPause.call(this, options)
    }
    // A double click counts as one action: its two clicks follow each other without a pause, which
    // lets tests try a hasty double tap.
    Object.assign(locator, { click: clickOnceReady, dblclick: withPause(dblclick) })
    page.goBack = withPause(page.goBack.bind(page), readingTime)
    page.reload = withPause(page.reload.bind(page))
    await use(page)
    // The prototype outlives the test in its worker, so the next test would otherwise wrap the
    // wrapped methods again.
    Object.assign(locator, { click, dblclick })
  },
})

/**
 * Looked up anew at each use, so one locator follows whichever page is on top.
 */
export const topPage = (page: Page) => page.locator('.page.top')

/** The tap hits the place where the element was when `createTouchTap` was called, even if the element has moved since then. */
export async function createTouchTap(target: Locator) {
  const { x, y, width, height } = (await target.boundingBox())!
  const screen = await target.page().context().newCDPSession(target.page())
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number, y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  return async (pressed = 0) => {
    // Not awaited yet, so that without `pressed` the end of the touch is sent right behind its
    // start.
    const down = touch('touchStart', [{ x: x + width / 2, y: y + height / 2 }])
    if (pressed) await setTimeout(pressed)
    await Promise.all([down, touch('touchEnd', [])])
  }
}

export const swipeLeft = (row: Locator, distance: number) => row.evaluate((element, distance) => {
  const { y } = element.getBoundingClientRect()
  const touch = (type: string, x: number) => element.dispatchEvent(new TouchEvent(type, {
    bubbles: true, cancelable: true,
    touches: type === 'touchend' ? [] : [new Touch({ identifier: 1, target: element, clientX: x, clientY: y })],
  }))
  touch('touchstart', 300)
  touch('touchmove', 300 - distance / 2)
  touch('touchmove', 300 - distance)
  touch('touchend', 300 - distance)
}, distance)

/**
 * Runs before the app's own scripts on each load. `??=` keeps a token that the app has stored
 * since, so a reload doesn't undo a change of account.
 */
export const signInAs = (page: Page, phone: string) => page.addInitScript((token) => {
  localStorage['App-Token'] ??= JSON.stringify(token)
  localStorage['notifications_asked'] ??= 'true'
}, tokenOf(phone))

/** Today's date in the communities' time zone, which may differ from the phone's. */
export const today = (after = 0) => dayjs().add(after, 'day').format('YYYY-MM-DD')

/** Hides the daily reminder to check in, because it would cover the home page. */
export const withoutReminder = (page: Page, userId: string) => page.addInitScript(([id, today]) => {
  localStorage[`user:${id}:signInDate`] = JSON.stringify(today)
}, [userId, today()])

/** The returned function makes the session valid again. */
export async function expireSession(page: Page) {
  let isExpired = true
  // Calls without a token pass. The refused ones get HTTP status 200, with the 401 in the body.
  // `fallback` leaves the rest to routes registered earlier.
  await page.route('**/app-api/**', route => isExpired && route.request().headers().authorization
    ? route.fulfill({ json: { code: 401, msg: '登录状态已过期' } })
    : route.fallback())
  return () => (isExpired = false)
}

export async function enterPassword(page: Locator) {
  const keypad = page.getByRole('dialog').filter({ hasText: '输入支付密码' })
  for (const digit of '135790') await keypad.getByRole('button', { name: digit, exact: true }).click()
}

export async function openOnOtherPhone(browser: Browser, phone: string) {
  const page = await (await browser.newContext()).newPage()
  await signInAs(page, phone)
  return page
}

/** The phone hears a single tone. */
export const withMicrophone = (page: Page) => page.addInitScript(() => {
  navigator.mediaDevices.getUserMedia = async () => {
    const context = new AudioContext()
    const [tone, microphone] = [context.createOscillator(), context.createMediaStreamDestination()]
    tone.connect(microphone)
    tone.start()
    return microphone.stream
  }
})

export const photo = {
  name: 'photo.png', mimeType: 'image/png',
  buffer: Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==', 'base64'),
}

/** The returned function lets the pictures through. */
export async function holdUploads(page: Page, call = '**/oss/upload') {
  // Replaced at once, because a promise runs its executor synchronously. Uploads that start after
  // the release pass without waiting.
  let letThrough = () => {}
  const held = new Promise<void>(resolve => (letThrough = resolve))
  await page.route(call, async (route) => {
    await held
    await route.continue().catch(() => {})
  })
  return letThrough
}

export { expect }
