import { tokenOf } from '../sandbox/world.ts'
import { expect, test } from './app.ts'

test.use({ permissions: ['geolocation'], geolocation: { longitude: 120.205756, latitude: 30.210824 } })

test('the way back leads through the mall\'s own pages, and closing it leaves none of them behind', async ({ page }) => {
  await page.addInitScript((token) => {
    localStorage.setItem('App-Token', JSON.stringify(token))
    localStorage.setItem('signInDate', JSON.stringify(new Date().toLocaleDateString('sv')))
  }, tokenOf('13800000001'))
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
