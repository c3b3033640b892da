import { expect, signInAs, test, withoutReminder } from './app.ts'

test.use({ permissions: ['geolocation'], geolocation: { longitude: 120.205756, latitude: 30.210824 } })

test('the way back leads through the mall\'s own pages, and closing it leaves none of them behind', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/')
  const shown = page.locator('.page.top')
  const mall = shown.locator('iframe').contentFrame()
  const arrow = shown.locator('.van-nav-bar__left')
  async function openGoods() {
    await shown.getByText('商城', { exact: true }).click()
    await mall.getByText('赣南脐橙').click()
    await expect(mall.getByText('查看全部商品')).toBeVisible()
  }
  const isHome = () => expect(shown).toHaveAttribute('data-page', 'pages/home/home')

  await openGoods()
  await arrow.click()
  await expect(mall.getByText('东北五常大米')).toBeVisible()
  await arrow.click()
  await isHome()

  await openGoods()
  await shown.getByLabel('关闭').click()
  await isHome()
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('an app that begins with a partner\'s page reloads it where it is, and leads back through it to the home', async ({ page, baseURL }) => {
  const site = baseURL!.replace('localhost', 'partner.localhost')
  await signInAs(page, '13800000001')
  await page.goto(`/#/pagesSub/webview/commonwebview?url=${encodeURIComponent(`${site}/bridge`)}`)
  const shown = page.locator('.page.top')
  await expect(shown.locator('iframe').contentFrame().locator('#log')).toBeAttached()
  await expect(shown.locator('.van-nav-bar__title')).toHaveText(new URL(site).hostname)
  const ask = () => page.frames()[1].evaluate(`CvBridge.invoke('webview.getState')`)
  expect(await ask()).toMatchObject({ canBack: false, canForward: false })

  await page.frames()[1].evaluate(`location.href = '/bridge?second=1'; 0`)
  await page.frames()[1].waitForURL(/second/)
  expect(await ask()).toMatchObject({ canBack: true, canForward: false })
  const again = page.waitForEvent('framenavigated')
  await shown.getByLabel('重新加载').click()
  expect((await again).url()).toContain('second')

  await page.frames()[1].waitForLoadState()
  await page.frames()[1].evaluate(`here = true; CvBridge.invoke('route.openNative', { page: '/pagesSub/mime/about' })`)
  await expect(shown).toHaveAttribute('data-page', 'pagesSub/mime/about')
  await page.goBack()
  await expect(shown).toHaveAttribute('data-page', 'pagesSub/webview/commonwebview')
  expect(await page.frames()[1].evaluate('here')).toBe(true)

  const first = page.waitForRequest(/bridge\?cv_host/)
  await shown.locator('.van-nav-bar__left').click()
  await first
  await expect(shown).toHaveAttribute('data-page', 'pagesSub/webview/commonwebview')
  await shown.locator('.van-nav-bar__left').click()
  await expect(shown).toHaveAttribute('data-page', 'pages/home/home')
})
