/** The build for real phones, without simulations, in each host. */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, topPage, signInAs, test as base, withoutReminder } from './app.ts'
import { simulateShell, userAgents } from './shell.ts'

const test = base.extend<object, { publicBuild: string }>({
  publicBuild: [async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'welmo-public-'))
    const build = ['run', '--silent', 'public-build', '--', '--outDir', folder, '--emptyOutDir', '--logLevel', 'error']
    execFileSync('npm', build, { env: { ...process.env, NODE_ENV: 'production' }, shell: process.platform === 'win32', stdio: 'inherit' })
    await use(folder)
    rmSync(folder, { recursive: true })
  }, { scope: 'worker', timeout: 300_000 }],
  outDir: ({ publicBuild }, use) => use(publicBuild),
})

// One worker runs all tests of this file, so the app is built only once.
test.describe.configure({ mode: 'default' })

test.beforeEach(async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
})

const android = 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/130.0 Mobile Safari/537.36'

test.describe('a browser', () => {
  test.use({ userAgent: android })
  test('opens', async ({ page }) => {
    await page.goto('/')
    await expect(topPage(page).getByText('扫一扫')).toBeVisible()
  })
})

test.describe('WeChat', () => {
  test.use({ userAgent: `${android} MicroMessenger/8.0` })
  test('opens', async ({ page }) => {
    await page.goto('/')
    await expect(topPage(page).getByText('扫一扫')).toBeVisible()
  })
})

test.describe('the mini-program', () => {
  test.use({ userAgent: `${android} MicroMessenger/8.0 miniProgram` })
  test('opens', async ({ page }) => {
    await page.goto('/')
    await expect(topPage(page).getByText('扫一扫')).toBeVisible()
  })
})

test.describe('the native shell', () => {
  test.use({ userAgent: userAgents.ios })
  test('opens', async ({ page }) => {
    await simulateShell(page, 'ios')
    await page.goto('/')
    await expect(topPage(page).getByText('扫一扫')).toBeVisible()
  })
})
