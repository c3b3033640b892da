/*
 * These tests use forms the way phones do: with touches, an open keyboard, pasted numbers, reloads
 * and keyboards that compose words. The helpers at the top tap an element, measure it and shrink
 * the screen. The checks look at focus and field values, and in one test at the goods that the
 * sandbox has stored.
 */
import type { Locator, Page } from '@playwright/test'
import { goodsOf } from '../sandbox/features/neighbourhood/resaleGoods.ts'
import { expect, createTouchTap, photo, topPage, signInAs, test } from './app.ts'

/**
 * The trial click waits until the target is visible, still and not covered, but doesn't click. The
 * touch comes afterwards, because it has no such waiting of its own here.
 */
async function tap(target: Locator) {
  await target.click({ trial: true })
  await (await createTouchTap(target))(80)
}

/**
 * A DOMRect's values are getters and would get lost on the way out of the browser, so toJSON makes
 * a plain object of them.
 */
const boxOf = (target: Locator) => target.evaluate(element => element.getBoundingClientRect().toJSON() as DOMRect)

/**
 * The lower height imitates the space that an open keyboard takes away.
 */
const openKeyboard = (page: Page) => page.setViewportSize({ width: 390, height: 450 })

test('a tap works even if it leaves an empty field, whose error message then moves the page', async ({ page }) => {
  await page.goto('/#/pagesSub/login/register')
  const top = topPage(page)
  await tap(top.getByPlaceholder('请输入手机号'))
  // This tap leaves the first field empty, so its error message appears and moves the page. The
  // tap must still reach the second field.
  await tap(top.getByPlaceholder('填写验证码'))
  await expect(top.getByText('请填写注册手机号')).toBeVisible()
  await expect(top.getByPlaceholder('填写验证码')).toBeFocused()
  await tap(top.getByRole('checkbox').locator('.van-checkbox__icon'))
  await expect(top.getByText('请填写验证码')).toBeVisible()
  await expect(top.getByRole('checkbox')).toBeChecked()
})

test('a form can be filled in while the phone\'s keyboard is open, and numbers pasted from other apps are read correctly', async ({
  page, sandbox,
}) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesneighborhood/usedMarket/publish')
  await openKeyboard(page)
  const top = topPage(page)
  const send = top.getByRole('button', { name: '确定' })
  // Each field must take the focus, accept the text and stay visible above the button for sending.
  const fill = async (placeholder: string, text: string) => {
    const field = top.getByPlaceholder(placeholder)
    // On a busy machine the page may still be moving, so the test tries again.
    await expect(async () => {
      await tap(field)
      await expect(field).toBeFocused({ timeout: 1000 })
    }).toPass()
    // Selecting everything first makes the new text replace what is there. insertText then enters
    // it in one go without single key presses, much like pasting.
    await field.press('ControlOrMeta+A')
    await page.keyboard.insertText(text)
    const [{ bottom }, { top: buttonTop }] = await Promise.all([field, send].map(boxOf))
    // The field's lower edge must lie above the button, or the button would cover it on the
    // shortened screen.
    expect(bottom).toBeLessThan(buttonTop)
  }
  // The form is sent empty on purpose. Its error message then serves as the target that opens the
  // list of types, where the preselected entry is confirmed.
  await tap(send)
  await tap(top.locator('.van-field__error-message', { hasText: '请选择商品类型' }))
  await tap(top.getByRole('button', { name: '确认' }))
  await fill('请填写商品标题', '九成新儿童书桌')
  await fill('请填写商品描述', '可升降，自提')
  await fill('请填写联系人', '王晓梅')
  await fill('请填写联系电话', '+86 138 1234 5678')
  await top.locator('input[type=file]').setInputFiles(photo)
  // The price mixes full-width and normal digits with a Chinese comma and full stop; it must be
  // stored as 1280.5. Likewise "+86 138 1234 5678" must lose its prefix and spaces and become
  // 13812345678.
  await fill('请输入商品价格', '１，２80。5')
  await tap(send)
  await expect(page.getByText('添加成功')).toBeVisible()
  expect(goodsOf(sandbox.world)[0]).toMatchObject({ title: '九成新儿童书桌', contactPhone: '13812345678', price: 1280.5 })
})

test('after a reload a form still has all entries, but a form that is opened anew never has the number of an identity card', async ({ page }) => {
  await signInAs(page, '13800000001')
  const top = topPage(page)
  await page.goto('/#/pagesneighborhood/propertyRent/publish?propertyType=1')
  await top.getByRole('button', { name: '求租' }).click()
  await page.reload()
  await expect(top.getByRole('button', { name: '求租' })).toHaveAttribute('aria-pressed', 'true')

  await page.goto('/#/pagesSub/store/certificationApplication/apply')
  const [title, idNumber] = ['请输入您的证书名称', '请输入您的身份证号'].map(placeholder => top.getByPlaceholder(placeholder))
  await idNumber.fill('110101 19900307 7555')
  await expect(idNumber).toHaveValue('110101199003077555')
  await title.fill('养老护理员')
  // A reload must bring back both entries, while leaving the form and opening it again may bring
  // back just the title.
  await page.reload()
  await expect(title).toHaveValue('养老护理员')
  await expect(idNumber).toHaveValue('110101199003077555')
  await page.goBack()
  // void keeps evaluate from returning the assigned text.
  await page.evaluate(() => void (location.hash = '/pagesSub/store/certificationApplication/apply'))
  await expect(title).toHaveValue('养老护理员')
  await expect(idNumber).toHaveValue('')
})

test('on keyboards that compose each word, the return key adds the word as a tag, or sends it to the assistant', async ({ page }) => {
  await signInAs(page, '13800000001')
  const top = topPage(page)
  // Composing can't be done with Playwright's normal keyboard calls, so the test talks to the
  // browser through its DevTools protocol, which needs Chromium.
  const keyboard = await page.context().newCDPSession(page)
  async function typeWord(placeholder: string, text: string) {
    await top.getByPlaceholder(placeholder).focus()
    // The word is left in composition, with the cursor at its end, so the Enter that follows meets
    // a word that isn't committed yet.
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await page.keyboard.press('Enter')
  }
  await page.goto('/#/pagesneighborhood/usedMarket/publish')
  await typeWord('请填写商品标签', 'Switch')
  await expect(top.locator('.van-tag')).toHaveText('Switch')

  await page.goto('/#/pagesSub/aiCorvi/aiCorvi')
  await typeWord('试试告诉我您想要的内容吧', 'wifi')
  await expect(top.getByText('wifi', { exact: true })).toBeVisible()
  // The word must have left the field and not remain there after being sent.
  await expect(top.getByPlaceholder('试试告诉我您想要的内容吧')).toHaveValue('')
})
