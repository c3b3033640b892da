/*
 * Tests forms and approvals: filling in and submitting a process, deciding on it on other phones,
 * and keeping one's place in the list of tasks. The later tests put difficult content into a form,
 * namely a script that doesn't end and embedded documents that take the focus. For these, the
 * sandbox's form model is changed or a document is served before the form is opened. Arrival at
 * another page is checked by the `data-page` attribute of the top page, which shows that a
 * submission or decision has gone through.
 */
import type { Page } from '@playwright/test'
import { setTimeout } from 'node:timers/promises'
import { startProcess, userOf } from '../sandbox/features/workflow/processes.ts'
import { findModel } from '../sandbox/features/workflow/processForms.ts'
import { expect, openOnOtherPhone, photo, readingTime, topPage, signInAs, test } from './app.ts'

/**
 * Draws one stroke and saves it. The signature sheet must be open already.
 */
async function sign(page: Page) {
  // This click waits until the sheet has stopped moving. Then the test can draw on it.
  await topPage(page).getByRole('button', { name: '清空' }).click()
  // The mouse takes positions within the window, so the corner of the canvas is added to each
  // point. The stroke goes from 60, 60 to 220, 150 inside the canvas, in 8 moves.
  const canvas = (await topPage(page).getByLabel('签字区域').boundingBox())!
  await page.mouse.move(canvas.x + 60, canvas.y + 60)
  await page.mouse.down()
  await page.mouse.move(canvas.x + 220, canvas.y + 150, { steps: 8 })
  await page.mouse.up()
  await topPage(page).getByRole('button', { name: '保存' }).click()
}

test('a large expense needs a reason and a signature, and then stands in the list of submitted processes', async ({ page }) => {
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/submit')
  const top = topPage(page)
  await top.getByText('费用报销').click()

  // Submitting the empty form must name a missing field instead of sending anything.
  await top.getByRole('button', { name: '提交流程' }).click()
  await expect(top.getByText('请填写费用类别')).toBeVisible()
  await top.getByText('请选择', { exact: true }).click()
  await top.getByText('客户接待').click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByText('请选择日期').click()
  // The picker used before has a button with the same name, so the search is limited to the popup
  // that is visible.
  await top.locator('.van-popup:visible').getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('例如：客户上门拜访').fill('接待业主代表')
  // The field for the reason depends on the amount. It is hidden while there is none, and appears
  // once 1280.50 exceeds the limit of 1000.
  await expect(top.getByText('大额说明')).toBeHidden()
  await top.getByPlaceholder('请输入金额').fill('1280.50')
  await expect(top.getByText('大写：壹仟贰佰捌拾元伍角')).toBeVisible()
  await top.getByPlaceholder('超过 1000 元请说明原因').fill('共八位业主代表')
  await top.locator('input[type=file]').setInputFiles(photo)
  await expect(top.getByRole('link', { name: 'photo.png' })).toBeVisible()

  // A reload loses what the page had in memory, so the text and the uploaded picture must come
  // back from a saved draft.
  await page.reload()
  await expect(top.getByPlaceholder('例如：客户上门拜访')).toHaveValue('接待业主代表')
  await expect(top.getByRole('link', { name: 'photo.png' })).toBeVisible()

  await top.getByText('点击签名').click()
  // An empty sheet is refused and stays open, and `sign` goes on from there.
  await top.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('您没有签字哦')).toBeVisible()
  await sign(page)
  await expect(top.getByAltText('签名')).toBeVisible()

  await top.getByRole('tab', { name: '流程步骤' }).click()
  // 1280.50 is more than 1000, so the process takes this branch, which includes the financial
  // check.
  await expect(top.getByRole('tab', { name: '超过1000元' })).toHaveAttribute('aria-selected', 'true')
  await expect(top.getByRole('heading', { name: '财务复核' })).toBeVisible()
  await top.getByRole('button', { name: '提交流程' }).click()
  await expect(top).toHaveAttribute('data-page', 'wflow/submit/submit')
  await top.getByRole('button', { name: '我发起的' }).click()
  await expect(top.getByText('接待业主代表')).toBeVisible()
})

test('a purchase request adds up its rows, needs approvals and a signature, and ends with the purchase', async ({ page, browser }) => {
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/InitiateProcess?code=purchase')
  const top = topPage(page)
  // `last()` fills the row just added. The sum is 2 × 2399.50 + 5 × 120.2 = 4799 + 601 = 5400.
  for (const [goods, count, price] of [['激光打印机', '2', '2399.50'], ['硒鼓', '5', '120.2']]) {
    await top.getByRole('button', { name: '+ 添加明细' }).click()
    await top.getByPlaceholder('名称与型号').last().fill(goods)
    await top.getByPlaceholder('请输入数值').last().fill(count)
    await top.getByPlaceholder('请输入金额').last().fill(price)
  }
  await expect(top.getByText('¥5400', { exact: true })).toBeVisible()
  await top.getByText('供应商').click()
  // Nothing is chosen in the picker, so confirming takes the entry it starts with.
  await top.getByRole('button', { name: '确认' }).click()
  await expect(top.getByText('杭州诚达办公用品').first()).toBeVisible()
  await top.getByText('请选择部门').click()
  await top.getByText('服务运营部').click()
  await top.getByRole('button', { name: '确认' }).click()
  await top.getByPlaceholder('请输入内容').fill('前台打印机损坏')
  await top.getByRole('tab', { name: '流程步骤' }).click()
  await top.getByRole('button', { name: '添加' }).click()
  const people = top.locator('.van-popup:visible')
  // Goes down from the department to the group and then to the person. The cashier who is added
  // here decides after the manager.
  for (const entry of ['综合管理部', '财务组', '何收银']) await people.getByText(entry).click()
  await people.getByRole('button', { name: '确认' }).click()
  await top.getByRole('button', { name: '提交流程' }).click()
  await expect(top).toHaveAttribute('data-page', 'wflow/submit/submit')

  const managersPhone = await openOnOtherPhone(browser, '13800000005')
  await managersPhone.goto('/#/wflow/workspace/workspace')
  const manager = topPage(managersPhone)
  await manager.getByText('采购申请').first().click()
  await expect(manager.getByText('激光打印机')).toBeVisible()
  await expect(manager.getByText('¥5400', { exact: true })).toBeVisible()
  await manager.getByRole('button', { name: '评论' }).click()
  await manager.getByPlaceholder('评论内容').fill('已比过三家')
  await manager.locator('input[type=file]').first().setInputFiles(photo)
  await expect(manager.getByRole('link', { name: 'photo.png' })).toBeVisible()
  await manager.getByRole('button', { name: '确 认' }).click()
  await expect(manager.getByText('刘管家（添加了评论）')).toBeVisible()
  // The comment's file must also be in the list of records, and keep its name when downloaded.
  await expect(manager.locator('ol').getByRole('link', { name: 'photo.png' })).toHaveAttribute('download', 'photo.png')
  // The manager decides twice: first as the head of the department, then as the person who checks the stock.
  for (const opinion of ['同意采购', '库存不足']) {
    await manager.getByRole('button', { name: '同意' }).click()
    await manager.getByPlaceholder('审批意见').fill(opinion)
    await manager.getByRole('button', { name: '确 认' }).click()
    await expect(manager).toHaveAttribute('data-page', 'wflow/workspace/workspace')
    // After the first decision the process comes back to the manager as a new task, so it is
    // opened again. After the second one it moves on to the cashier.
    if (opinion === '同意采购') await manager.getByText('采购申请').first().click()
  }

  const cashiersPhone = await openOnOtherPhone(browser, '13800000007')
  await cashiersPhone.goto('/#/wflow/workspace/workspace')
  const cashier = topPage(cashiersPhone)
  await cashier.getByText('采购申请').first().click()
  await expect(cashier.getByText('同意采购')).toBeVisible()
  await cashier.getByRole('button', { name: '同意' }).click()
  // This step needs a signature. The first attempt is refused and the dialog stays open, so the
  // cashier can sign and confirm again.
  await cashier.getByRole('button', { name: '确 认' }).click()
  await expect(cashiersPhone.getByText('请签字后再提交')).toBeVisible()
  await cashier.getByText('点击签名').click()
  await sign(cashiersPhone)
  await expect(cashier.getByAltText('签名')).toBeVisible()
  await cashier.getByRole('button', { name: '确 认' }).click()
  await expect(cashier).toHaveAttribute('data-page', 'wflow/workspace/workspace')
  // Approving isn't the cashier's last task: the same process returns, and now has to be marked as
  // done. The signature given before must be visible in it.
  await cashier.getByText('采购申请').first().click()
  await expect(cashier.getByAltText('签字')).toBeVisible()
  await cashier.getByRole('button', { name: '办理完成' }).click()
  await cashier.getByRole('button', { name: '确 认' }).click()
  await expect(cashier).toHaveAttribute('data-page', 'wflow/workspace/workspace')

  await top.getByRole('button', { name: '我发起的' }).click()
  await top.getByText('采购申请').first().click()
  await expect(top.getByText('审批通过').first()).toBeVisible()
  await expect(top.getByText('库存不足')).toBeVisible()
  // The applicant can read the opinions, but has nothing to decide.
  await expect(top.getByRole('button', { name: '同意' })).toBeHidden()
})

test('after a decision the list of tasks is at the same place, without that task', async ({ page, sandbox: { world } }) => {
  // The processes are started directly in the sandbox, which saves filling in 29 forms. The number
  // in the reason tells the tasks apart. Later ones stand higher in the list, so 11 is above 10,
  // and 9 is below it.
  for (let day = 1; day <= 29; day++) {
    startProcess(world, findModel('leave')!, userOf('208'), { deptId: '11', formData: { reason: `第${day}次请假` }, processUsers: {} })
  }
  await signInAs(page, '13800000005')
  await page.goto('/#/wflow/workspace/workspace')
  const top = topPage(page)
  const task = (day: number) => top.getByText(`第${day}次请假`)
  // The list is scrolled in stages, since a task further down may not be on the page until the
  // list has come near it.
  for (const day of [22, 15, 10]) await task(day).scrollIntoViewIfNeeded()
  // Where task 9 stands before the decision. Once task 10 above it is gone, it must have moved up.
  const next = (await task(9).boundingBox())!
  await task(10).click()
  await top.getByRole('button', { name: '同意' }).click()
  // This handler never answers, so a new request for the list stays open. What the user sees after
  // the decision must therefore come from the list that the app had already.
  await page.route('**/task/todoList*', () => {})
  await top.getByRole('button', { name: '确 认' }).click()
  await expect(top).toHaveAttribute('data-page', 'wflow/workspace/workspace')
  await expect(task(10)).toBeHidden()
  // Task 11 stood just above the decided one. If the list had jumped back to its start, it would
  // be out of view.
  await expect(task(11)).toBeInViewport()
  expect((await task(9).boundingBox())!.y).toBeLessThan(next.y)
})

test('a form works even if one of its scripts never ends', async ({ page }) => {
  // Changes the sandbox's model in place, before the form is opened. 4294967295 is the greatest
  // length an array can have, and searching through it takes so long that the rule practically
  // never ends. The formula is a script of its own, which counts the characters of the first
  // field.
  Object.assign(findModel('leave')!, {
    formItems: [
      { id: 'word', name: 'TextInput', title: '事由', perm: 'E' },
      {
        id: 'length', name: 'CalcFormula', title: '字数', perm: 'E',
        props: { isPlus: true, jsCode: 'function execute(data) { return data.word.length }' },
      },
    ],
    formConfig: { ruleType: 'JS', ruleJs: 'function doChange() { new Array(4294967295).indexOf(1) }' },
  })
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/InitiateProcess?code=leave')
  const top = topPage(page)
  // The text arrives character by character, as from a user, so the form sees more than one
  // change.
  await top.getByPlaceholder('请输入内容').pressSequentially('回家')
  // 回家 has two characters. Seeing the 2 proves that the formula still gets its turn while the rule
  // hangs.
  await expect(top.getByText('计算结果：2')).toBeVisible()
  await top.getByRole('button', { name: '提交流程' }).click()
  await expect(top).toHaveAttribute('data-page', 'wflow/submit/submit')
})

test('a document in a form can be scrolled and takes the first tap while the user is typing in the form', async ({ page, sandbox }) => {
  // The document is 3000 pixels high, so it can be scrolled. Its button has a fixed position and
  // stays within reach afterwards.
  sandbox.site('/company/trips', (_request, response) => response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
    .end(`<div style="height: 3000px"></div><button style="position: fixed; top: 0" onclick="this.textContent = '已阅读'">外出须知</button>`))
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/InitiateProcess?code=trip')
  const rules = topPage(page).locator('iframe').contentFrame().getByRole('button')
  await rules.scrollIntoViewIfNeeded()
  const reason = topPage(page).getByPlaceholder('例如：到建材市场挑选地砖')
  await reason.click()
  await page.keyboard.type('buy')
  await page.waitForTimeout(readingTime)
  await expect(reason).toBeFocused()
  // The wheel acts on whatever is under the mouse, so the mouse has to be over the document and
  // not over the form.
  await rules.hover()
  await page.mouse.wheel(0, 200)
  // The first frame is the app itself, and the second one is the document. Scrolling may end a
  // little after the wheel event, so the position is asked for repeatedly.
  await expect.poll(() => page.frames()[1].evaluate('scrollY')).toBe(200)
  // There is just one click. If it were spent on leaving the text field, the button would keep its
  // old text.
  await rules.click()
  await expect(rules).toHaveText('已阅读')
})

// Each pair holds the words for the test's name and the code that is run inside the document.
for (const [how, steal] of [['once', 'takeFocus()'], ['again and again', 'setInterval(takeFocus, 20)']]) {
  test(`a document in a form that takes the focus ${how} hears nothing of what the user types beside it, and returns`, async ({
    page, sandbox,
  }) => {
    // Collects the keys that the document reports through `hear`, which Playwright makes available
    // in its frame too. The list must stay empty, although the document has its own input and
    // listens for keys.
    const heard: string[] = []
    await page.exposeFunction('hear', (key: string) => void heard.push(key))
    sandbox.site('/company/trips', (_request, response) => response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
      .end(`<button onclick="this.textContent = '已阅读'">外出须知</button><input><script>
        onkeydown = ({ key }) => hear(key)
        takeFocus = () => document.querySelector('input').focus()
      </script>`))
    await signInAs(page, '13800000006')
    await page.goto('/#/wflow/submit/InitiateProcess?code=trip')
    const reason = topPage(page).getByPlaceholder('例如：到建材市场挑选地砖')
    const rules = topPage(page).locator('iframe').contentFrame().getByRole('button')
    await expect(rules).toBeVisible()
    await reason.click()
    await page.keyboard.type('buy')
    // The document takes the focus only now, after "buy", so it interrupts a user who is already
    // typing.
    await page.frames()[1].evaluate(`${steal}; 0`)
    await page.waitForTimeout(500)
    // There are 30 ms between the keys, and the timer runs every 20 ms. In the second case the
    // document therefore keeps asking for the focus during the typing.
    await page.keyboard.type(' tiles', { delay: 30 })
    await expect(reason).toHaveValue('buy tiles')
    expect(heard).toEqual([])
    // A click on the area of the document brings it back, and then its button must work again.
    await topPage(page).locator('.web-iframe').click()
    await rules.click()
    await expect(rules).toHaveText('已阅读')
  })
}

test('a document in a form that takes the focus while the user selects a word hears nothing of what they then type', async ({ page, sandbox }) => {
  // Does nothing until the document's request arrives, and is then replaced by a function that
  // answers it.
  let takeFocus = () => {}
  // The request is left open on purpose. Its answer makes the document focus its input, so the
  // test picks the moment without a call of Playwright.
  sandbox.site('/company/moment', (_request, response) => void (takeFocus = () => response.end()))
  sandbox.site('/company/trips', (_request, response) => response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
    .end(`<input><script>fetch('/company/moment').finally(() => document.querySelector('input').focus())</script>`))
  await signInAs(page, '13800000006')
  await page.goto('/#/wflow/submit/InitiateProcess?code=trip')
  const reason = topPage(page).getByPlaceholder('例如：到建材市场挑选地砖')
  await reason.click()
  await page.keyboard.type('buy')
  // The position is read before the pause, so that no call is needed between the pause and the
  // mouse.
  const { x, y } = (await reason.boundingBox())!
  // Most calls of Playwright count as taps, so there are none until the user types.
  await setTimeout(5200)
  await page.mouse.move(x + 5, y + 10)
  await page.mouse.down()
  // This has to come between pressing and releasing the button, while the selection is still going
  // on.
  takeFocus()
  await setTimeout(500)
  await page.mouse.up()
  await page.keyboard.type('tiles')
  // Only the new word is checked, since it may replace the selected text or stand beside it.
  await expect(reason).toHaveValue(/tiles/)
})
