import { test as base, expect, type Browser, type Locator, type Page } from '@playwright/test'
import type { AddressInfo } from 'node:net'
import { setTimeout } from 'node:timers/promises'
import { preview } from 'vite'
import { createSandbox, sandboxPlugin } from '../sandbox/index.ts'
import { tokenOf } from '../sandbox/world.ts'
import dayjs from '../src/platform/dayjs.ts'

/** Faster than this, in ms, nobody does two things on purpose: the app takes a second tap for the first one's echo. */
const calm = 620
/** Nor does anybody answer sooner to what they see. */
const reaction = 150
/** Who goes back has looked where they are: sooner the press would be meant for what has just closed by itself. */
const look = 800

/** Each test has the built app and a sandbox of its own, at an own address. */
export const test = base.extend<{ sandbox: ReturnType<typeof createSandbox>, outDir: string }>({
  sandbox: async ({}, use) => use(createSandbox()),
  outDir: 'dist',
  baseURL: async ({ sandbox, outDir }, use) => {
    const server = await preview({ configFile: false, build: { outDir }, plugins: [sandboxPlugin(sandbox)], preview: { port: 0 }, logLevel: 'error' })
    await use(`http://localhost:${(server.httpServer.address() as AddressInfo).port}`)
    await server.close()
  },
  context: async ({ context, browser }, use) => {
    const forbidden: string[] = []
    context.on('console', line => line.text().includes('Content Security Policy') && forbidden.push(line.text()))
    await use(context)
    // The other phones would go on beside the tests that follow.
    for (const other of browser.contexts()) if (other !== context) await other.close()
    expect(forbidden, 'what the start page\'s policy forbids').toEqual([])
  },
  page: async ({ page }, use) => {
    let last = 0
    const calmly = <Args extends unknown[], Result>(run: (this: unknown, ...args: Args) => Promise<Result>, least = reaction) =>
      async function (this: unknown, ...args: Args) {
        await setTimeout(Math.max(least, last + calm - Date.now()))
        const result = await run.apply(this, args)
        last = Date.now()
        return result
      }
    const locator = Object.getPrototypeOf(page.locator('body')) as Locator
    const { click, dblclick } = locator
    Object.assign(locator, { click: calmly(click), dblclick: calmly(dblclick) })
    page.goBack = calmly(page.goBack.bind(page), look)
    page.reload = calmly(page.reload.bind(page))
    await use(page)
    Object.assign(locator, { click, dblclick })
  },
})

/** The page shown; others may lie below it. */
export const shown = (page: Page) => page.locator('.page.top')

/** Real touch events on the middle of what is there now: a finger stays for a moment, or leaves at once. */
export async function fingerOn(target: Locator) {
  const { x, y, width, height } = (await target.boundingBox())!
  const screen = await target.page().context().newCDPSession(target.page())
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number, y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints })
  return async (pressed = 0) => {
    const down = touch('touchStart', [{ x: x + width / 2, y: y + height / 2 }])
    if (pressed) await setTimeout(pressed)
    await Promise.all([down, touch('touchEnd', [])])
  }
}

/** Begins with a session, as after an earlier visit, which has also settled whether the phone may show notifications. */
export const signInAs = (page: Page, phone: string) => page.addInitScript((token) => {
  localStorage['App-Token'] ??= JSON.stringify(token)
  localStorage['notifications_asked'] ??= 'true'
}, tokenOf(phone))

/** In the communities, whatever day it is for the phone. */
export const today = (after = 0) => dayjs().add(after, 'day').format('YYYY-MM-DD')

/** The day's reminder has been seen: it would lie over the home, and take the first press of back. */
export const withoutReminder = (page: Page, userId: string) => page.addInitScript(([id, today]) => {
  localStorage[`user:${id}:signInDate`] = JSON.stringify(today)
}, [userId, today()])

/** The service no longer knows the session, until it is told to. */
export async function expireSession(page: Page) {
  let isExpired = true
  await page.route('**/app-api/**', route => isExpired && route.request().headers().authorization
    ? route.fulfill({ json: { code: 401, msg: '登录状态已过期' } })
    : route.fallback())
  return () => (isExpired = false)
}

/** The payment password, on the keypad of the page that asks for it. */
export async function enterPassword(page: Locator) {
  const keypad = page.getByRole('dialog').filter({ hasText: '输入支付密码' })
  for (const digit of '135790') await keypad.getByRole('button', { name: digit, exact: true }).click()
}

/** Somebody else, on a phone of their own. */
export async function phoneOf(browser: Browser, phone: string) {
  const page = await (await browser.newContext()).newPage()
  await signInAs(page, phone)
  return page
}

/** A picture, as somebody takes it for a form. */
export const photo = {
  name: 'photo.png', mimeType: 'image/png',
  buffer: Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==', 'base64'),
}

export { expect }
