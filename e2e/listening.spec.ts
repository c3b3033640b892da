/*
 * Checks that the app can be used by keyboard and by ear. The tests follow the focus through
 * forms, pickers and dialogs, and compare the names, descriptions and messages that a screen
 * reader would get. Where locators aren't enough, a helper reads the browser's own accessibility
 * tree.
 */
import type { Page } from '@playwright/test'
import { expect, topPage, signInAs, test, withoutReminder } from './app.ts'

/** What a screen reader on Android would read, which `getByRole` doesn't always know. */
async function heardNames(page: Page, role: string) {
  const session = await page.context().newCDPSession(page)
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  // The tests call this repeatedly while polling, so each session is closed before the next one
  // opens.
  await session.detach()
  // Ignored nodes are those that a screen reader skips. A node without a name becomes the text
  // `undefined`, so it stands out in an exact comparison.
  return nodes.filter(node => !node.ignored && node.role?.value === role).map(({ name }) => String(name?.value))
}

test('a form, its picker and the list of reports work with the keyboard alone, and a field names its error', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  const top = topPage(page)
  const { keyboard } = page
  const goTo = async (name: string) => {
    const target = top.getByRole('button', { name })
    const hasFocus = () => target.evaluate(element => element === document.activeElement)
    // The focus is checked before each press, so a target that already has it needs none. After 20
    // presses the loop gives up, and the check below reports the failure.
    for (let step = 0; step < 20 && !await hasFocus(); step++) await keyboard.press('Tab')
    await expect(target).toBeFocused()
  }
  await goTo('提交')
  await keyboard.press('Enter')
  const kind = top.getByRole('button', { name: '报修类型' })
  // Sending the empty form must move the focus to the field at fault, whose description then gives
  // the reason.
  await expect(kind).toBeFocused()
  await expect(kind).toHaveAccessibleDescription('请选择报修类型')

  await keyboard.press('Enter')
  await expect(top.getByRole('dialog', { name: '报修类型' })).toBeFocused()
  // The sixth Tab has to land on the chosen option, which fails if the focus escapes to the form
  // behind the picker.
  for (let step = 0; step < 6; step++) await keyboard.press('Tab')
  const chosen = top.getByRole('option', { selected: true })
  await expect(chosen).toBeFocused()
  // `chosen` is looked up again at each use, so after the arrow key it means the newly selected
  // option.
  await keyboard.press('ArrowDown')
  await expect(chosen).toHaveText('门窗五金')
  await goTo('确认')
  await keyboard.press('Enter')
  await expect(kind).toBeFocused()
  await expect(kind).toHaveText('门窗五金')
  await expect(kind).toHaveAccessibleDescription('')

  await goTo('我的报修')
  await keyboard.press('Enter')
  const card = top.getByRole('link').first()
  await card.focus()
  await keyboard.press('Enter')
  await expect(top.getByText('物业维修详情')).toBeVisible()
  await goTo('返回')
  await keyboard.press('Enter')
  await expect(card).toBeVisible()
})

test('who presses the middle of 同意, as screen readers do, agrees', async ({ page }) => {
  await page.goto('/#/pagesSub/login/login')
  const agreement = topPage(page).getByRole('checkbox', { name: '同意《隐私条款》、《儿童隐私条款》和《用户协议》' })
  // Playwright clicks the centre of an element, which here lies among the names of the agreements.
  // The click must tick the box, although one of these names tapped as a link opens its own page.
  await agreement.click()
  await expect(agreement).toBeChecked()
  await topPage(page).getByRole('link', { name: '《儿童隐私条款》' }).click()
  await expect(topPage(page)).toHaveAttribute('data-page', 'pagesSub/agreement/children-privacy')
})

test('each dialog that opens gets the focus and has a name, and screen readers read out the app\'s messages', async ({ page }) => {
  await signInAs(page, '13800000001')
  await withoutReminder(page, '1')
  await page.goto('/#/pagespropertyServices/repairRequest/repairRequest')
  const top = topPage(page)
  const kind = top.getByRole('button', { name: '报修类型' })
  const picker = top.getByRole('dialog', { name: '报修类型' })
  // The second round shows that closing the picker has left nothing behind that spoils the next
  // opening.
  for (let opening = 0; opening < 2; opening++) {
    await kind.click()
    await expect(picker).toBeFocused()
    // The exact list proves that the form's buttons are out of reach for screen readers while the
    // picker is open. After closing, 提交 must be heard again.
    await expect.poll(() => heardNames(page, 'button')).toEqual(['取消', '确认'])
    await picker.getByRole('button', { name: '取消' }).click()
    await expect(kind).toBeFocused()
    await expect.poll(() => heardNames(page, 'button')).toContain('提交')
  }
  await top.getByRole('button', { name: '期望上门时间' }).click()
  await top.getByRole('button', { name: '确认' }).click()
  // The focus returns to the field, whose name now contains the chosen time as well.
  await expect(top.getByRole('button', { name: /期望上门时间 \d{4}-.+:00/ })).toBeFocused()

  await page.goto('/#/pagesSub/mime/setting')
  const signOut = top.getByRole('button', { name: '退出登录' })
  await signOut.click()
  const question = page.getByRole('dialog', { name: '退出登录，确定要退出当前账号吗？' })
  await expect(question).toBeFocused()
  for (let step = 0; step < 4; step++) {
    await page.keyboard.press('Tab')
    // With the question open, no press of Tab may put the focus on the page behind it.
    await expect(top.locator(':focus')).toHaveCount(0)
  }
  await question.getByRole('button', { name: '取消' }).click()
  await expect(signOut).toBeFocused()

  const announcement = page.getByRole('status')
  // The region must exist, still empty, before the message comes: screen readers announce a change
  // within it, but often miss a region that appears together with its text.
  await expect(announcement).toBeEmpty()
  await top.getByText('检查更新').click()
  await expect(announcement).toContainText('最新版本')
})

test('people who hear a list learn the state of each record, and to which one a button belongs', async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesProperty/venueRent/apply-list')
  // Buttons in a list share the name 开门, so the description has to say which place each one opens.
  await expect(topPage(page).getByRole('button', { name: '开门' }).first()).toHaveAccessibleDescription('邻里会客厅')
  expect(await heardNames(page, 'link')).toContainEqual(expect.stringMatching(/预约中.+邻里会客厅/))
})

test('people who hear the screen learn that a payment has failed', async ({ page }) => {
  const top = topPage(page)
  await signInAs(page, '13800000001')
  // The pattern ends at the end of the address or at a `?`, so longer paths below `order` pass
  // through. The reply itself succeeds with status 200, and the failure is only in the `code` of
  // its body.
  await page.route(/pfpPaymentRecord\/order(\?|$)/, call => call.fulfill({ json: { code: 500, msg: '通道维护中' } }))
  await page.goto('/#/pagesSub/pfp/index')
  await top.getByRole('button', { name: '缴费', exact: true }).click()
  await top.getByRole('button', { name: '立即缴费' }).click()
  await top.getByRole('button', { name: '确认支付' }).click()
  // Moving the focus to the alert makes a screen reader speak its name, and so the failure.
  await expect(top.getByRole('alertdialog', { name: '支付失败' })).toBeFocused()
})
