import { expect, shown, signInAs, test } from './app.ts'

test('a partner\'s page scans, takes a payment and hears of it; the same page elsewhere gets only what is public', async ({ page, baseURL }) => {
  await signInAs(page, '13800000001')
  const open = (address: string) => page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(address)}`)
  const frame = page.frameLocator('.page.top iframe')
  const tap = (method: string) => frame.locator(`[data-method="${method}"]`).click()
  const log = frame.locator('#log')

  await open(`${baseURL}/bridge`)
  await tap('user.getInfo')
  await expect(log).toContainText('王晓梅')
  await expect(log).toContainText('138****0001')

  await tap('media.scanCode')
  await page.getByRole('button', { name: '输入内容' }).click()
  await page.getByPlaceholder('粘贴二维码的内容').fill('WM-2026')
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(log).toContainText('"result": "WM-2026"')

  await frame.locator('#pay').click()
  await shown(page).getByRole('button', { name: '确认支付 ¥9.90' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await shown(page).getByRole('button', { name: '返回' }).first().click()
  await expect(frame.locator('#paid')).toHaveText('订单已支付')

  await page.route('http://elsewhere.example/**', async (route) => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await page.request.get(baseURL + pathname) })
  })
  await open('http://elsewhere.example/bridge')
  await tap('user.getInfo')
  await expect(log).toContainText('当前页面不在可信域名白名单')
  await tap('app.getEnv')
  await expect(log).toContainText('"platform": "app"')
})
