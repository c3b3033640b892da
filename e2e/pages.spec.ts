import { allRoutes } from '../src/routes.ts'
import { expect, shown, signInAs, test } from './app.ts'

test('the app opens, and pages, tabs, reload and the browser\'s buttons behave as on a phone', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/')
  const top = shown(page)
  for (const tab of ['监控', '订单', '我的', '首页']) await page.locator('.page.top nav').getByText(tab).click()
  await expect(top).toHaveAttribute('data-page', 'pages/home/home')

  await page.goto('/#/pagesSub/healthdiet/healthdiet')
  await top.getByText('早餐吃好的三个标准').click()
  await expect(top.getByText(/有主食、有蛋白质/)).toBeVisible()
  await page.reload()
  await expect(top.getByText(/有主食、有蛋白质/)).toBeVisible()
  await page.goBack()
  await expect(top.getByText('立冬进补，先暖脾胃')).toBeVisible()
  await page.goForward()
  await expect(top.getByText(/有主食、有蛋白质/)).toBeVisible()
  await top.getByRole('button', { name: '返回' }).or(top.locator('.van-nav-bar__left')).click()
  await expect(top.getByText('立冬进补，先暖脾胃')).toBeVisible()
})

test('every route opens its screen', async ({ page }) => {
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.message))
  await signInAs(page, '13800000001')
  await page.goto('/')
  await page.locator('.page.top').waitFor()
  const opened = await page.evaluate(async (paths) => {
    const shown = () => document.querySelector('.page.top')?.getAttribute('data-page')
    const until = async (path: string) => {
      for (let wait = 0; wait < 500 && shown() !== path; wait++) await new Promise(resolve => setTimeout(resolve, 4))
      return shown() === path
    }
    const opened: string[] = []
    for (const path of paths) {
      location.hash = `/${path}`
      if (await until(path)) opened.push(path)
      history.back()
      await until('pages/home/home')
    }
    return opened
  }, allRoutes().filter(route => !route.tab).map(route => route.path))
  expect(opened).toHaveLength(353)
  expect(errors).toEqual([])
})
