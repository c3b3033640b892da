/*
 * Sends touches that come faster, or at more awkward moments, than a page expects, and checks that
 * only the intended thing happens. The usual order is a trial click, which waits until the target
 * can be tapped, then createTouchTap, which prepares a tap, and then the tap itself at a chosen
 * time. Where a test claims that something did not happen, it looks at recorded calls, at the
 * sandbox's data or at what is still on screen.
 */
import type { Locator } from '@playwright/test'
import { setTimeout } from 'node:timers/promises'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { enterPassword, expect, createTouchTap, readingTime, topPage, signInAs, test } from './app.ts'

/**
 * The trial click runs Playwright's checks without clicking. The pause counts from the start of
 * the first tap, not from its end, because both promises start together: with 40, the second tap
 * is started about 40 ms after the first, even if that one is still being handled.
 */
async function tapTwice(target: Locator, pause: number) {
  await target.click({ trial: true })
  const tap = await createTouchTap(target)
  await Promise.all([tap(), setTimeout(pause).then(() => tap())])
}

for (const pause of [40, 120, 250]) {
  test(`a second tap after ${pause} ms doesn't hit the page that has just opened, and a later tap works`, async ({ page, sandbox }) => {
    await signInAs(page, '13800000001')
    const order = serviceOrdersOf(sandbox.world).find(({ appointmentStatus }) => appointmentStatus === '1')!
    await page.goto('/#/pages/car/order')
    const top = topPage(page)
    const expectPage = (path: string) => expect(top).toHaveAttribute('data-page', path)
    await top.locator('article').first().click()
    await expectPage('pagesOrder/orderDetail')

    // The first tap opens the list of reasons, so the second one arrives while that dialog is
    // appearing.
    await tapTwice(top.getByRole('button', { name: '取消订单' }), pause)
    const reasons = top.getByRole('dialog').filter({ hasText: '请选择取消原因' })
    await reasons.getByText('找到了更合适的服务').click()
    // Choosing a reason must not cancel the order by itself; the order has to stay payable for the
    // steps further down.
    expect(order.appointmentStatus).toBe('1')
    await tapTwice(reasons.locator('.van-popup__close-icon'), pause)
    await expect(reasons).toBeHidden()

    await tapTwice(top.getByRole('button', { name: '再来一单' }), pause)
    await expectPage('pagesOrder/pay/index')
    await tapTwice(top.getByText('请选择上门时间'), pause)
    await top.getByRole('dialog').getByRole('tab', { name: '后天' }).click()
    // Going back here should close only the dialog. If it left the payment page as well, the tap
    // on 返回 would lead one page too far and the check for orderDetail would fail.
    await page.goBack()
    await tapTwice(top.getByLabel('返回'), pause)
    await expectPage('pagesOrder/orderDetail')

    await tapTwice(top.getByRole('button', { name: '去支付' }), pause)
    await expectPage('pagesSub/pay/paymentAllinpayCashier')
    await top.getByText('余额支付').click()
    await tapTwice(top.getByRole('button', { name: /^确认支付/ }), pause)
    await enterPassword(top)
    await expect(top.getByText('支付成功')).toBeVisible()
    // The balance was chosen, so the simulated WeChat payment must not turn up, whatever the
    // second tap did.
    await expect(page.getByText('微信支付（模拟）')).toBeHidden()
  })
}

test('a quick series of taps on the star of a favourite removes it once, and a later tap adds it again', async ({ page }) => {
  await signInAs(page, '13800000001')
  const calls: string[] = []
  // Listens before the page opens, so the list also holds calls made while it loads.
  page.on('request', request => request.url().includes('/userFavorite') && calls.push(request.method()))
  await page.goto('/#/pagesSub/service/service-list/detail?id=1001')
  const star = topPage(page).getByRole('button', { name: '收藏' })
  await star.click({ trial: true })
  const tap = await createTouchTap(star)
  // The taps are at least 150 ms apart, so the series lasts 600 ms or more from the first to the
  // fifth.
  for (let taps = 0; taps < 5; taps++) {
    await tap()
    await setTimeout(150)
  }
  // Leaves time for further calls to show up; without it the next check could pass too early.
  await setTimeout(readingTime)
  expect(calls).toEqual(['GET'])
  await star.click()
  await expect.poll(() => calls).toEqual(['GET', 'POST'])
})

test('a number plate that is typed quickly keeps all its characters', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesProperty/carmanage/addCar')
  await topPage(page).getByPlaceholder('请填写车牌号').click()
  const keyboard = topPage(page).getByRole('dialog', { name: '车牌号码' })
  // Waits until the keyboard is open and its keys can be tapped, as the touches below are sent
  // without such a check in this test.
  await keyboard.getByRole('button', { name: '粤', exact: true }).click({ trial: true })
  for (const key of '粤PD123港') {
    // Looks up each key anew and only among the keys, so that a character already shown in the
    // boxes isn't taken for one.
    const tap = await createTouchTap(keyboard.locator('.keys').getByRole('button', { name: key, exact: true }))
    await tap()
  }
  await expect(keyboard.locator('.boxes')).toHaveText('粤PD123港')
})

test('a finger that slides over the stars chooses the star at which it is lifted', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/feedBack/feedBackRecord')
  await topPage(page).getByRole('tab', { name: '已完成' }).click()
  const { x, y, width, height } = (await topPage(page).getByLabel('评分').boundingBox())!
  const screen = await page.context().newCDPSession(page)
  // Places are fractions of the rating's width, at half its height: 0.05 is near the left edge. A
  // touchEnd gets no places, as the protocol demands an empty list there, so the finger is lifted
  // where the last move put it, at 0.8, for which 4 stars are expected.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) => screen.send('Input.dispatchTouchEvent', {
    type, touchPoints: places.map(place => ({ x: x + place * width, y: y + height / 2 })),
  })
  await touch('touchStart', 0.05)
  for (const place of [0.2, 0.4, 0.6, 0.8]) await touch('touchMove', place)
  await touch('touchEnd')
  await expect(page.getByText('确定给出 4 星评价吗？')).toBeVisible()
})

test('a user can leave a page that is waiting for an answer', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.route(/\/sign$/, () => {}) // this call never gets an answer
  const top = topPage(page)
  await page.goto('/#/pages/mime/mime')
  await expect(top.getByRole('button', { name: '设置' })).toBeVisible()
  await page.goto('/#/pagesneighborhood/points/signIn')
  await top.getByRole('button', { name: '立即签到' }).click()
  await expect(page.getByText('签到中...')).toBeVisible()
  await top.locator('.van-nav-bar__left').click()
  await expect(page.getByText('签到中...')).toBeHidden()
  // Shows that the page underneath really works again, not just that the message has gone.
  await top.getByRole('button', { name: '设置' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/setting')
})

test('who closes a picture and presses back at once leaves the page', async ({ page }) => {
  await signInAs(page, '13800000001')
  const top = topPage(page)
  for (const closer of ['.close', '.van-image__img']) {
    // The query differs in the two rounds, so the browser loads the app afresh. With a change of
    // the hash alone it would keep the running app and its state.
    await page.goto(`/?${closer}#/pagesSub/mime/about`)
    await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/about')
    // Moves on inside the running app, which puts the about page right behind this one in the
    // history.
    await page.evaluate(() => void (location.hash = '/pagesneighborhood/cornerShop/detail?id=s1'))
    await top.getByAltText('查看大图').first().click()
    const preview = page.locator('.van-image-preview')
    const part = preview.locator(closer).first()
    await part.click({ trial: true })
    await setTimeout(readingTime)
    await (await createTouchTap(part))()
    await expect(preview).toBeHidden()
    // If closing the picture left an entry of its own in the history, this step would use it up
    // and the about page wouldn't appear.
    await page.evaluate(() => history.back())
    await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/about')
  }
})
