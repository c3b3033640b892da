/*
 * Talks to the assistant as a resident: booking and paying a cleaning, sharing an answer, asking
 * by voice and tidying up the history. The tests act through the page, but use the sandbox's world
 * directly to prepare conversations and to count the orders that really exist. The conversation is
 * the state that links the steps of the booking, so it has to outlast a reload.
 */
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { conversationsOf } from '../sandbox/sites/assistant.ts'
import { expect, topPage, signInAs, swipeLeft, test, withMicrophone } from './app.ts'

test('a resident books and pays a cleaning in the conversation, with a reload in between', async ({ page, sandbox }) => {
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/aiCorvi/aiCorvi')
  const top = topPage(page)
  const input = top.getByPlaceholder('试试告诉我您想要的内容吧')
  await top.getByRole('button', { name: '优享服务' }).click()
  await input.fill('我想约个保洁')
  await input.press('Enter')
  await top.getByRole('button', { name: /^日常保洁/ }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByRole('button', { name: /^3小时/ }).click()
  await top.getByRole('button', { name: '确认选择' }).click()
  // Once this question shows, the chosen duration has been answered, so the reload falls between
  // two steps of the booking.
  await expect(top.getByText('请问在哪里服务？')).toBeVisible()

  await page.reload()
  // The conversation is reopened from the history, and must go on with the choice of the address
  // instead of starting over.
  await top.getByRole('button', { name: '优享服务' }).click()
  await top.getByRole('button', { name: '历史记录' }).click()
  await top.getByRole('dialog').getByText('我想约个保洁').click()
  await top.getByRole('button', { name: /^王晓梅/ }).click()
  await top.getByRole('radio', { name: /云帆大厦/ }).click()
  await top.getByRole('button', { name: '确认选择' }).click()
  await top.getByText('请选择上门服务时段').click()
  await top.getByRole('tab', { name: '后天' }).click()
  await top.getByRole('button', { name: /^13:00-14:00/ }).click()
  await top.getByRole('button', { name: '确认选择' }).click()
  await top.getByRole('button', { name: '有3张可用' }).click()
  // The double tap must create a single order, which the check of `others` confirms at the end.
  await top.getByRole('button', { name: '确认下单' }).last().dblclick()

  await top.getByRole('button', { name: '去支付' }).click()
  await top.getByRole('button', { name: '确认支付 ¥108.00' }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  await expect(top.getByText('支付成功')).toBeVisible()
  // The amount picks out this booking among the orders that the sandbox may already hold.
  const [order, ...others] = serviceOrdersOf(sandbox.world).filter(({ realMoney }) => realMoney === 108)
  expect(order).toMatchObject({
    serviceName: '日常保洁', specificationName: '3小时', appointmentStatus: '2', address: expect.stringContaining('云帆大厦'),
  })
  expect(others).toEqual([])
})

test('a friend without an account reads a shared answer, and the resident asks by voice', async ({ page, browser, baseURL }) => {
  await signInAs(page, '13800000001')
  await withMicrophone(page)
  await page.addInitScript(() => {
    // Safari can't decode what it has recorded.
    BaseAudioContext.prototype.decodeAudioData = () => Promise.reject(new Error('Decoding failed'))
  })
  await page.goto('/#/pagesSub/aiCorvi/aiCorvi')
  const top = topPage(page)
  await top.getByPlaceholder('试试告诉我您想要的内容吧').fill('物业服务中心几点上班？')
  await top.getByRole('button', { name: '发送' }).click()
  await top.getByRole('button', { name: '分享' }).click()
  // The wait starts before the tap, because a quick response could otherwise be missed.
  const created = page.waitForResponse(/share\/create/)
  await top.getByRole('button', { name: '复制链接' }).click()
  const { data: { shareCode } } = await (await created).json()

  // This page has its own context and thus no token. It needs `baseURL` for the relative address
  // in the next line.
  const friend = await browser.newPage({ baseURL })
  await friend.goto(`/#/pagesSub/aiCorvi/shareView?code=${shareCode}`)
  await expect(topPage(friend).getByText('8:30-18:00')).toBeVisible()
  // The button leaves for another app through that app's own URL scheme, so the request for it is
  // all that can be observed here.
  const otherAppOpened = friend.waitForRequest(/^rorivo:/)
  await topPage(friend).getByRole('button', { name: '去CorviAPP继续聊' }).click()
  await otherAppOpened

  await top.getByRole('button', { name: '语音' }).click()
  // The button must be held down, which a click can't do, so the mouse is moved onto it and
  // pressed by hand.
  const button = await top.getByRole('button', { name: '按住 说话' }).boundingBox()
  await page.mouse.move(button!.x + 40, button!.y + 10)
  await page.mouse.down()
  await expect(top.getByText('正在录音...')).toBeVisible()
  // Gives the recording some length before the release ends it.
  await page.waitForTimeout(1200)
  await page.mouse.up()
  await expect(top.getByText('我想约个保洁')).toBeVisible()
})

test('a tap on a swiped conversation only closes it, and a search keeps the ticks of the rows that it shows', async ({ page, sandbox }) => {
  // Added before the page loads, for the user with id 1. The titles matter: two of them contain
  // 通知, the third doesn't.
  conversationsOf(sandbox.world).push(...['停水通知', '停电通知', '周末天气'].map((title, index) => ({
    id: `old${index}`, userId: '1', agentType: 'interactive' as const, title, messages: [],
  })))
  await signInAs(page, '13800000001')
  await page.goto('/#/pagesSub/aiCorvi/aiCorvi')
  await topPage(page).getByRole('button', { name: '历史记录' }).click()
  const history = page.getByRole('dialog', { name: '历史会话' })
  const row = history.locator('.van-swipe-cell').filter({ hasText: '停水通知' })
  const deletion = row.getByRole('button', { name: '删除' })
  // 38 px are too short to open the row, so it slides back, whereas 60 px open it.
  await swipeLeft(row, 38)
  await expect(deletion).not.toBeInViewport()
  await swipeLeft(row, 60)
  await expect(deletion).toBeInViewport({ ratio: 0.9 })
  // With the row open, this tap must close it and not enter the conversation. The steps below
  // still need the history.
  await row.getByText('停水通知').click()
  await expect(deletion).not.toBeInViewport()

  await history.getByRole('button', { name: '多选' }).click()
  await row.getByRole('checkbox').click()
  await history.locator('.van-swipe-cell').filter({ hasText: '周末天气' }).getByRole('checkbox').click()
  // Two rows are ticked, 停水通知 and 周末天气. The search hides the second, so the count for deletion
  // falls from 2 to 1.
  await history.getByPlaceholder('请输入关键字搜索').fill('通知')
  await expect(history.getByRole('button', { name: '删除(1)' })).toBeVisible()
})
