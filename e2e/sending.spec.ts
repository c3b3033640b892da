/*
 * Checks what happens to a form when its answer is late or lost, or when the user leaves too
 * early. The helpers let each request reach the server and disturb only the answer, so the server
 * has done its work while the page doesn't know it yet. The tests then look for exactly one
 * result, on the page or directly in the sandbox's data. Each test starts signed in on the page
 * with the settings button.
 */
import type { Page } from '@playwright/test'
import { setTimeout as wait } from 'node:timers/promises'
import { communityGroupsOf } from '../sandbox/features/neighbourhood/communityGroups.ts'
import { trusteeshipsOf } from '../sandbox/features/property/trusteeships.ts'
import { expect, topPage, signInAs, test } from './app.ts'

/**
 * The wait comes after the fetch, so the server handles the request at once and only the page is
 * kept waiting. Whatever a test does "while sending" has to fit into these `ms`.
 */
const answerLate = (page: Page, path: string, ms = 4000) => page.route(path, async (route) => {
  const response = await route.fetch()
  await wait(ms)
  await route.fulfill({ response })
})

async function loseAnswer(page: Page, path: string, send: () => Promise<unknown>) {
  const failure = page.locator('.dialog-host').getByText('网络异常')
  // Makes sure that the message seen after sending belongs to this request and isn't left from an
  // earlier one.
  await expect(failure).toBeHidden()
  await page.route(path, async (route) => {
    // The order matters: the server first receives the request, then the network goes down, and
    // only then does the page learn of the failure. If the abort came first, the page could ask
    // again while still online.
    await route.fetch()
    await page.context().setOffline(true)
    await route.abort()
  })
  await send()
  await expect(failure).toBeVisible()
  // The network returns only after the failure has been shown. The route stays in place, so a
  // later request to the same path would lose its answer too.
  await page.context().setOffline(false)
}

/**
 * Expects the top page to offer the invitation entry, as the page opened before each test does.
 */
async function fillInvitation(page: Page) {
  const top = topPage(page)
  await top.getByText('来访邀请').click()
  await top.getByPlaceholder('请填写访客姓名').fill('周老师')
}
const send = (page: Page) => topPage(page).getByRole('button', { name: '完成' }).click()

test.beforeEach(async ({ page }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pages/mime/mime')
  await expect(topPage(page).getByRole('button', { name: '设置' })).toBeVisible()
})

test('a sent form closes by itself, and pressing back at that moment doesn\'t close the app', async ({ page }) => {
  const top = topPage(page)
  await page.goto('/#/pagesConvenient/wedding/appointment')
  await top.getByRole('button', { name: '提交预约' }).click()
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
  // Goes back through the page's own history right after the form has closed. The pause that
  // follows gives an unwanted navigation time to happen; without it the click below could succeed
  // too early.
  await page.evaluate(() => history.back())
  await wait(500)
  await top.getByRole('button', { name: '设置' }).click()
  await expect(top).toHaveAttribute('data-page', 'pagesSub/mime/setting')
})

test('an invitation is made once, even if the user leaves its form while it is being sent, and sends it again', async ({ page }) => {
  await answerLate(page, '**/addVisitorInvitation')
  await fillInvitation(page)
  await send(page)
  // Leaves the form while the first answer is still held back, so the second sending overlaps with
  // the first.
  await page.goBack()
  await fillInvitation(page)
  await send(page)
  await expect(page.getByText('邀请成功')).toBeVisible()
  await expect(topPage(page)).toHaveAttribute('data-page', /myInvitation$/)
  // The list would show the name twice if both sendings had made an invitation.
  await expect(topPage(page).getByText('周老师')).toHaveCount(1)
})

test('a user who leaves a form while it is being sent, and opens it again, reads there that it has been sent', async ({ page }) => {
  await answerLate(page, '**/addVisitorInvitation')
  await fillInvitation(page)
  await send(page)
  await page.goBack()
  await topPage(page).getByText('来访邀请').click()
  // The reopened form still holds the name that was sent, but offers the message in place of the
  // send button.
  await expect(topPage(page).getByPlaceholder('请填写访客姓名')).toHaveValue('周老师')
  await expect(topPage(page).getByText('提交成功')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '完成' })).toBeHidden()
})

test('a sent form can\'t be sent again if the next page doesn\'t load, and a button opens that page later', async ({ page }) => {
  const top = topPage(page)
  await page.goto('/#/pagesConvenient/wedding/appointment')
  await page.reload() // after the reload the page below is loaded only when it is shown
  const send = top.getByRole('button', { name: '提交预约' })
  await send.waitFor()
  // Lets the loads already under way finish before the route below starts blocking files.
  await page.waitForLoadState('networkidle')
  await page.route('**/assets/account*', route => route.abort())
  await send.click()
  const view = top.getByRole('button', { name: '查看' })
  await expect(view).toBeVisible()
  await expect(send).toBeHidden()
  // From here the blocked files can load, so the button has to fetch them anew rather than repeat
  // the earlier failure.
  await page.unroute('**/assets/account*')
  await view.click()
  await expect(top).toHaveAttribute('data-page', 'pages/mime/mime')
})

test('if the answer gets lost, the form is emptied as soon as a list shows the sent comment or invitation', async ({
  page, sandbox,
}) => {
  const top = topPage(page)
  await page.goto('/#/pagesneighborhood/interest-community/topic?id=14')
  const box = top.getByPlaceholder('请输入您要评论的内容')
  await box.fill('种子还有吗？')
  await loseAnswer(page, '**/communityGroup/comment', () => top.getByRole('button', { name: '提交' }).click())
  await expect(top.getByText('种子还有吗？')).toBeVisible()
  await expect(box).toHaveValue('')
  // Reads the sandbox's own data, since the page alone can't prove that the server stored the
  // comment just once.
  expect(communityGroupsOf(sandbox.world).comments.filter(({ content }) => content === '种子还有吗？')).toHaveLength(1)

  await page.goto('/#/pages/mime/mime')
  await fillInvitation(page)
  await loseAnswer(page, '**/addVisitorInvitation', () => send(page))
  await expect(top.getByText('提交成功')).toBeVisible()
  // Reloading discards what the page held in memory, so the empty field below comes from a form
  // built afresh.
  await page.reload()
  await expect(top.getByPlaceholder('请填写访客姓名')).toHaveValue('')
  await top.getByText('我的邀请').click()
  await expect(top.getByText('周老师')).toHaveCount(1)
})

test('after leaving a form while it is being sent, the user reads a message when it has arrived', async ({ page, sandbox }) => {
  const top = topPage(page)
  // Counted before sending, so the final check doesn't depend on how many entries the sandbox
  // starts with.
  const before = trusteeshipsOf(sandbox.world).length
  await answerLate(page, '**/trusteeshipContract')
  await page.goto('/#/pagesProperty/vacant-rooms/form')
  await top.getByRole('button', { name: '委托出租' }).click()
  await top.getByText('请选择代管周期').click()
  // `nth` counts from 0, so these are the second and fourth days that can be chosen, the two ends
  // of the period.
  for (const day of [1, 3]) await top.locator('.van-calendar__day:not(.van-calendar__day--disabled)').nth(day).click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByRole('button', { name: '提交' }).click()
  await page.goBack()
  // Searched for in the whole page, because the form that sent the request is no longer on top.
  await expect(page.getByText('提交成功')).toBeVisible()
  expect(trusteeshipsOf(sandbox.world)).toHaveLength(before + 1)
})
