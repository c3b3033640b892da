import { chromium } from '@playwright/test'
import { preview } from 'vite'
import { findChromium } from './chromium.mjs'

const server = await preview({ preview: { port: 0 }, logLevel: 'error' })
const origin = `http://localhost:${server.httpServer.address().port}`
const browser = await chromium.launch({ executablePath: findChromium() })
const context = await browser.newContext({
  viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true, locale: 'zh-CN', timezoneId: 'Asia/Shanghai',
  permissions: ['geolocation'], geolocation: { longitude: 120.2058, latitude: 30.2108 },
})
const { data: { token } } = await (await fetch(`${origin}/app-api/sandbox/token?phone=13800000001`)).json()
await context.addInitScript((token) => {
  localStorage['App-Token'] ??= JSON.stringify(token)
  localStorage['notifications_asked'] = 'true'
  localStorage['user:1:signInDate'] = JSON.stringify(new Date().toLocaleDateString('sv'))
}, token)
const page = await context.newPage()
const top = page.locator('.page.top')

const pictures = []
async function take() {
  await page.waitForLoadState('networkidle')
  await page.waitForTimeout(700) // by then all animations have ended
  pictures.push((await page.screenshot()).toString('base64'))
}
/** Pages and sheets ignore taps while they move. */
async function tap(part) {
  await page.waitForTimeout(700)
  await part.click()
}

await page.goto(origin)
await top.getByText('家政保洁').first().waitFor()
await take()

await tap(top.getByText('家政保洁').first())
await tap(top.getByRole('dialog').getByText('日常保洁'))
await tap(top.getByRole('heading', { name: '日常保洁', level: 3 }))
await tap(top.getByRole('radio', { name: '3小时' }))
await tap(top.getByRole('button', { name: '立即预约' }))
await tap(top.getByText('请选择上门时间'))
await tap(top.getByRole('tab', { name: '后天' }))
await tap(top.getByRole('button', { name: '13:00-14:00' }))
await tap(top.getByRole('button', { name: '确定' }))
await take()

await tap(top.getByRole('button', { name: /^去支付/ }))
await top.getByRole('button', { name: /^确认支付/ }).waitFor()
await take()

await page.evaluate(() => {
  const stored = JSON.parse(localStorage['storage_data'] ?? '{}')
  localStorage['storage_data'] = JSON.stringify({ ...stored, isOldMode: true })
})
await page.goto('about:blank')
await page.goto(origin)
await top.getByText('家政保洁').first().waitFor()
await take()

const sheet = await browser.newPage({ viewport: { width: 1240, height: 660 } })
await sheet.setContent(`
  <style>
    body { display: flex; justify-content: space-between; margin: 0; padding: 20px; background: #ffecd6 }
    img { width: 285px; border-radius: 24px; box-shadow: 0 8px 24px rgb(140 80 20 / 25%) }
  </style>
  ${pictures.map(picture => `<img src="data:image/png;base64,${picture}">`).join('')}`)
await sheet.screenshot({ path: 'app.png' })
await browser.close()
await server.close()
