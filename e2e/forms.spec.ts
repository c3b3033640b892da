import type { Locator, Page } from '@playwright/test'
import { expect, fingerOn, shown, signInAs, test } from './app.ts'

async function tap(target: Locator) {
  await target.click({ trial: true })
  await (await fingerOn(target))(80)
}

/** As high as the keyboard leaves it. */
const openKeyboard = (page: Page) => page.setViewportSize({ width: 390, height: 450 })

test('the first tap after an empty field counts, though the field then says what it lacks and moves the page', async ({ page }) => {
  await page.goto('/#/pagesSub/login/register')
  const top = shown(page)
  await tap(top.getByPlaceholder('请输入手机号'))
  await tap(top.getByPlaceholder('填写验证码'))
  await expect(top.getByText('请填写注册手机号')).toBeVisible()
  await expect(top.getByPlaceholder('填写验证码')).toBeFocused()
  await tap(top.getByRole('checkbox').locator('.van-checkbox__icon'))
  await expect(top.getByText('请填写验证码')).toBeVisible()
  await expect(top.getByRole('checkbox')).toBeChecked()
})

test('with the keyboard open, what is typed stays above the buttons at the foot', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesneighborhood/usedMarket/publish')
  const price = shown(page).getByPlaceholder('请输入商品价格')
  await tap(price)
  await openKeyboard(page)
  await price.press('5')
  const boxOf = (target: Locator) => target.evaluate(element => element.getBoundingClientRect().toJSON() as DOMRect)
  expect((await boxOf(price)).bottom).toBeLessThan((await boxOf(shown(page).getByRole('button', { name: '确定' }))).top)
})
