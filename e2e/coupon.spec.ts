/*
 * A claim reaches the server but its answer is lost, so the app shows an error although the coupon
 * has been given out. Claiming again must not give a second one. The test then books a service and
 * checks that this coupon can be chosen and lowers the price.
 */
import { couponsOf } from '../sandbox/ground/coupons.ts'
import { catalogueOf } from '../sandbox/ground/services.ts'
import { expect, topPage, signInAs, test } from './app.ts'

test('a coupon is claimed once, though the server\'s first answer got lost, and the next booking offers it', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/mime/coupon/coupon')
  const top = topPage(page)
  await top.getByRole('tab', { name: '领券中心' }).click()
  const claim = top.locator('article').filter({ hasText: '冬日暖心券' }).getByRole('button')
  // The request is carried out on the server and then fails for the page. With times: 1 the second
  // click gets a real answer.
  await page.route('**/app/coupon/receive/*', async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })
  await claim.click()
  await expect(page.getByText('网络异常，请检查网络')).toBeVisible()
  // The app can't know that the claim succeeded, so the button must stay usable for another try.
  await expect(claim).toHaveText('立即领取')
  await claim.click()
  await expect(claim).toHaveText('已达上限')
  expect(couponsOf(sandbox.world).filter(({ couponName }) => couponName === '冬日暖心券')).toHaveLength(1)

  const service = catalogueOf(sandbox.world).services.find(({ title }) => title === '日常保洁')!
  await page.goto(`/#/pagesSub/service/service-list/detail?id=${service.id}`)
  await top.getByRole('radio', { name: '4小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByText('不使用优惠券').click()
  await top.getByRole('radio', { name: '冬日暖心券' }).click()
  await expect(top.getByText('-¥30.00')).toBeVisible()
})
