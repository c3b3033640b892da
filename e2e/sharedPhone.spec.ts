import type { Page } from '@playwright/test'
import { enterPassword, expect, shown, signInAs, test, withoutReminder } from './app.ts'

const open = (page: Page, path: string) => expect(shown(page)).toHaveAttribute('data-page', path)
const goTo = (page: Page, address: string) => page.evaluate(address => (location.hash = address), address)

/** Begins a gift, a repair and a payment. Each is on its way, or waits for an answer before it leaves. */
async function beginAll(page: Page) {
  const top = shown(page)
  // In December it tells what ends with the year.
  const notice = top.getByRole('dialog').filter({ hasText: '积分即将过期提醒' })
  await page.addLocatorHandler(notice, () => notice.getByRole('button', { name: '我知道了' }).click())
  await goTo(page, '/pagesneighborhood/points/index')
  await top.getByRole('tab', { name: '积分转赠' }).click()
  await top.getByPlaceholder('请输入转赠用户的手机号码').fill('13800000003')
  await top.getByPlaceholder('请输入', { exact: true }).fill('50')
  await top.getByPlaceholder('请输入原因').fill('谢谢帮忙')
  await top.getByRole('button', { name: '确认转赠' }).click()
  await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
  const asked = page.waitForRequest('**/getIntegralDetailList')
  await enterPassword(top)
  await asked

  await goTo(page, '/pagespropertyServices/repairRequest/repairRequest')
  await top.getByText('请选择').first().click()
  await top.getByText('门窗五金').click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('请选择', { exact: true }).click()
  await top.locator('.van-popup').filter({ hasText: '选择时间' }).getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder(/请输入问题详情/).fill('厨房窗户关不上')
  const listed = page.waitForRequest('**/userCommunityFeedback/myList*')
  await top.getByRole('button', { name: '提交' }).click()
  await listed

  await goTo(page, '/pagesOrder/card/purchaseCard?couponId=4')
  await top.getByRole('button', { name: '去支付' }).click()
  await top.getByText('余额支付').click()
  await top.getByRole('button', { name: /^确认支付/ }).click()
  const paid = page.waitForRequest(/\/pay\?/)
  await enterPassword(top)
  await paid
}

async function signIn(page: Page, phone: string) {
  const top = shown(page)
  await top.getByPlaceholder('请输入手机号').fill(phone)
  await top.locator('.van-checkbox__icon').click()
  await top.getByRole('button', { name: '发送验证码' }).click()
  await top.getByLabel('验证码').fill('1234')
  await open(page, 'pages/home/home')
}

test('whoever signs in next gets nothing of the user before, and sends nothing for them', async ({ page }) => {
  test.slow()
  await signInAs(page, '13800000001')
  for (const id of ['1', '2']) await withoutReminder(page, id)
  await page.goto('/#/pagesSub/address/address')
  await open(page, 'pagesSub/address/address')
  await goTo(page, '/pagesSub/mime/setting')
  await open(page, 'pagesSub/mime/setting')
  // The app starts anew, and the browser keeps what was open before.
  await page.goto('/')
  await open(page, 'pages/home/home')

  /** The network is slow for what is asked before something leaves, and for what has been paid. */
  const late: (() => Promise<unknown>)[] = []
  await page.route(/getIntegralDetailList|userCommunityFeedback\/myList|\/pay\?/, route => void late.push(() => route.continue()))
  await beginAll(page)
  await goTo(page, '/pagesSub/mime/setting')
  await shown(page).getByRole('button', { name: '退出登录' }).click()
  await page.locator('.dialog-host').getByRole('button', { name: '确定' }).click()
  await open(page, 'pagesSub/login/login')

  const sent: string[] = []
  page.on('request', (request) => {
    if (/transferToUser|userCommunityFeedback$|\/pay\?/.test(request.url())) sent.push(request.url())
  })
  await signIn(page, '13800000002')
  await Promise.allSettled(late.map(go => go()))
  await page.waitForTimeout(3000) // for whatever would still leave
  await expect(page.locator('.dialog-host').getByText(/./).filter({ visible: true })).toHaveCount(0)
  expect(sent).toEqual([])

  for (const move of [page.goForward, page.goBack, page.goForward, page.reload, page.goForward]) {
    await move.call(page)
    await open(page, 'pages/home/home')
    await expect(page.locator('[data-page]')).toHaveCount(1)
  }
})
