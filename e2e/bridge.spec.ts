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

  await open(`${baseURL!.replace('localhost', 'elsewhere.localhost')}/bridge`)
  await tap('user.getInfo')
  await expect(log).toContainText('当前页面不在可信域名白名单')
  await tap('app.getEnv')
  await expect(log).toContainText('"platform": "app"')
})

test('a site that frames a partner\'s page hears nothing of its payment, and isn\'t believed', async ({ page, baseURL }) => {
  await page.goto(`${baseURL!.replace('localhost', 'hostile.localhost')}/lockscreen`)
  await page.evaluate((address) => {
    const frame = Object.assign(document.createElement('iframe'), { src: address, id: 'partner' })
    document.body.append(frame)
    window.onmessage = ({ data }) => {
      frame.dataset.heard = JSON.stringify(data)
    }
  }, `${baseURL}/bridge?cv_host_platform=app`)
  const partner = page.frameLocator('#partner')
  await partner.locator('#pay').click()
  await expect(partner.locator('#log')).toContainText('pay.allinpay')
  await page.evaluate(() => {
    const time = Date.now()
    const { contentWindow } = document.querySelector<HTMLIFrameElement>('#partner')!
    for (let ago = 0; ago < 5000; ago++) contentWindow!.postMessage({ type: 'callback', id: `cv_${time - ago}_1`, ok: true, data: { forged: true } }, '*')
  })
  await expect(partner.locator('#log')).not.toContainText('forged')
  await expect(page.locator('#partner')).not.toHaveAttribute('data-heard')
})
