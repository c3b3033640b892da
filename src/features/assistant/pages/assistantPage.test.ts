/*
 * Runs the assistant's pages as a user would, against a simulated server whose stored
 * conversations, orders and shares the tests can read and change. Many tests lose or delay an
 * answer and then check that the words were stored only once or that the answer still appears. A
 * test usually puts a conversation at the front of the store, opens it from the history by its
 * title, and taps the cards in it. The helpers at the top type, tap, break the connection and
 * speed up time. Signing in happens once, while the assistant is opened anew before each test.
 */
import type { ServerResponse } from 'node:http'
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { getNavigationConfig } from '@/api/pageAccess'
import { appEvents } from '@/platform/appEvents'
import { hideToast } from '@/platform/dialogs'
import { isServerLost } from '@/platform/network'
import { back, pressBack, push, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { wechat } from '@/platform/wechat'
import { store } from '@/store'
import { serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { conversationsOf, paceOf, sharesOf } from '~/sandbox/sites/assistant'
import { dialogs, choosePictures, collectToasts, openApp, page, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, sandbox } from '~/test/sandbox'
import { growAnswer, toBubble, type Bubble } from '../bubbles'
import { offeredSlots } from './AssistantPage/cards/offeredSlots'
import { appointmentTimes } from './AssistantPage/pickers/halfHours'

const conversations = conversationsOf(sandbox.world)
const pace = paceOf(sandbox.world)
const placeholder = '试试告诉我您想要的内容吧'

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(async () => {
  // Reset here because some tests slow the answers down.
  pace.pause = 2
  await openApp()
  await push('/pagesSub/aiCorvi/aiCorvi')
})

// Also ends speedUpTime, whose interval stops itself when the timers are real again.
afterEach(() => void vi.useRealTimers())

async function ask(text: string) {
  await type(placeholder, text)
  fireEvent.click(await page().findByRole('button', { name: '发送' }))
}

/**
 * The stop button is there while an answer is coming, so its absence means that the answer has
 * ended.
 */
const answered = () => waitFor(() => expect(page().queryByRole('button', { name: '停止' })).toBeNull())
async function choose(name: string | RegExp) {
  await answered()
  // Earlier cards stay in the conversation with buttons of the same name, so the last one is the
  // current one.
  fireEvent.click((await page().findAllByRole('button', { name })).at(-1)!)
}

/**
 * Lets the next request reach the server but loses its answer, and takes the question and what
 * follows it out of the store until isDone resolves, by default for five seconds. The returned
 * promise resolves when the server has received the words. With `unnoticed`, the request hangs;
 * otherwise it fails like a broken network.
 */
function loseNextAnswer({ unnoticed = false, isDone = () => wait(5000) } = {}) {
  const fetched = vi.spyOn(globalThis, 'fetch')
  return new Promise<void>((resolve) => {
    fetched.mockImplementationOnce(async (url, request) => {
      // Restored before the call in the next line, which would otherwise go through the spy again.
      fetched.mockRestore()
      // Without its signal, the request reaches its end on the server even if the app aborts it.
      await fetch(url, { ...request, signal: undefined })
      const [{ messages }] = conversations
      // Cuts from the last question to the end: of a question, an answer and a new question, only
      // the new question and its answer go.
      const turn = messages.splice(messages.findLastIndex(({ role }) => role === 'user'))
      void isDone().then(() => messages.push(...turn))
      resolve()
      if (unnoticed) return new Promise(() => {})
      throw new TypeError('the network is gone')
    })
  })
}

/** The assistant's server no longer tells what it has stored. The returned function repairs it. */
function hideConversations() {
  const { handle } = sandbox
  sandbox.handle = async (request, response, next) =>
    request.url?.includes('/conversations/') ? void response.destroy() : handle(request, response, next)
  return () => void (sandbox.handle = handle)
}

/** Runs until the end of the test. */
function speedUpTime() {
  // Only the timeouts are faked. The interval below stays real and can drive them: every 10 real
  // milliseconds move them on by 200, about twenty times as fast.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const timer = setInterval(() => vi.isFakeTimers() ? vi.advanceTimersByTime(200) : clearInterval(timer), 10)
}

// Each case lists the frames of a stream and the bubbles that must come out of it. A `text` frame
// replaces the draft that the deltas have built, and frames of an unknown type, such as
// "constructor", change nothing.
test('the texts of an answer are joined, what follows a card gets a new bubble, and a complete answer no longer says "查询中"', () => {
  const delta = (content: string) => ({ type: 'delta', data: { content } })
  const card = (cardType: string) => ({ type: 'widget', data: { cardType } })
  const process = { type: 'process', data: { content: '查询中' } }
  const cases: [frames: object[], bubbles: Partial<Bubble>[]][] = [
    [[delta('早'), delta('上好')], [{ type: 'delta', content: '早上好' }]],
    [[delta('草稿'), { type: 'text', data: { content: '定稿' } }], [{ type: 'text', content: '定稿' }]],
    [[delta('请选择'), card('spec_select'), delta('好的')], [{ type: 'widget', content: '请选择' }, { type: 'delta', content: '好的' }]],
    [[card('payment'), card('human_service')], [{ cardType: 'payment' }, { cardType: 'human_service' }]],
    [[delta('礼堂：'), { type: 'image', data: { content: 'a.jpg' } }], [{ content: '礼堂：', images: [{ url: 'a.jpg' }] }]],
    [[card('payment'), process], [{ type: 'widget', processContent: '' }]],
    [[{ type: 'image', data: { content: 'a.jpg' } }, process], [{ type: 'imageText', processContent: '' }]],
    [[{ type: 'textOptions', data: { actionType: 'myHouseList' } }, process], [{ type: 'textOptions', processContent: '' }]],
    [[process], [{ type: 'process', processContent: '查询中' }]],
    [[{ type: 'widget', data: {} }, { type: 'constructor' }, {}], [{ type: 'delta', content: '' }]],
  ]
  for (const [frames, bubbles] of cases) {
    const messages: Bubble[] = []
    const answer = growAnswer(messages)
    frames.forEach(answer.addFrame)
    answer.close()
    // After close, no bubble may still be marked as streaming, so this is expected of every case.
    // The bubbles name only the fields that matter to them.
    expect(messages).toMatchObject(bubbles.map(bubble => ({ isStreaming: false, ...bubble })))
  }
  const picture = { id: '7', role: 'assistant', messageType: 'image' } as const
  // A stored picture may have its address in `data` or in `content`; both must give the same
  // images, and the address must not be shown as text.
  expect(toBubble({ ...picture, data: [{ url: 'a.jpg' }] })).toMatchObject({ id: '7', images: [{ url: 'a.jpg' }] })
  expect(toBubble({ ...picture, content: 'a.jpg' })).toMatchObject({ content: '', images: [{ url: 'a.jpg' }] })
  // A message without a time must not get an invented one.
  expect(toBubble(picture).createdAt).toBeUndefined()
})

test('a question gets an answer, and an old conversation can be continued', async () => {
  await ask('物业服务中心几点上班？')
  await page().findByText('8:30-18:00')
  await waitFor(() => page().getByRole('button', { name: '复制' }))
  await tap('0571-86660110')
  await dialogs().findByText(/057186660110/)
  await pressBack() // closes the dialler, not the conversation

  fireEvent.click(page().getByRole('button', { name: '新建对话' }))
  await page().findByText('快来找我聊聊天吧～')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('物业服务中心几点上班？')
  await page().findByText('8:30-18:00')
  await waitFor(() => expect(page().queryByRole('dialog', { name: '历史会话' })).toBeNull())
  await ask('谢谢')
  await page().findByText(/不客气/)
  expect(conversations).toHaveLength(1)
  // Two questions and two answers in one conversation: going on from the history must not start a
  // new one.
  expect(conversations[0].messages).toHaveLength(4)
})

test('an answer doesn\'t appear in another conversation, and a stopped answer says that it was stopped', async () => {
  // Slow enough that the user can leave and later press stop while an answer is still coming.
  pace.pause = 60
  await ask('停水通知')
  await page().findByText(/二次/)
  // Leaves the conversation during its answer. The rest of that answer must not get into the next
  // one.
  await pressBack()
  await page().findByText('快来找我聊聊天吧～')
  await ask('讲个笑话')
  await page().findByText(/讲一个/)
  expect(page().queryByText(/二次/)).toBeNull()
  fireEvent.click(page().getByRole('button', { name: '停止' }))
  await page().findByText(/\.\.\.对话已停止！/)
  // Both questions are stored, each in its own conversation. Their order doesn't matter here.
  expect(conversations.map(({ messages }) => messages[0].content)).toEqual(expect.arrayContaining(['停水通知', '讲个笑话']))
})

test('a conversation that loads too late doesn\'t replace the one in which the user goes on', async () => {
  conversations.unshift({
    id: 'late', userId: store.userInfo.userId!, agentType: 'interactive', title: '上周的会话',
    messages: [{ id: 'm1', role: 'assistant', messageType: 'delta', content: '上周的回答' }],
  })
  // Holds back the stored messages until letThrough is called, which happens after the user has
  // asked something else.
  const letThrough = delayAnswers('conversations/context')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('上周的会话')
  await pressBack()
  await waitFor(() => expect(page().queryByRole('dialog', { name: '历史会话' })).toBeNull())
  await ask('谢谢')
  letThrough()
  await page().findByText(/不客气/)
  await answered()
  // Checked only after the new answer is complete, when the late messages have had time to arrive.
  expect(page().queryByText('上周的回答')).toBeNull()
})

/**
 * Goes through the cards of a cleaning order up to the last button, which it returns without
 * pressing it.
 */
async function prepareOrder() {
  await ask('我想约个保洁')
  for (const name of [
    /^日常保洁/, '立即预约', /^3小时/, '确认选择', /^王晓梅/, '确认选择', '请选择上门服务时段', /^13:00-14:00/, '确认选择',
  ]) {
    await choose(name)
    // A time two days ahead is still to come at whatever hour the test runs.
    if (name === '请选择上门服务时段') await tap('后天')
    // The address is loaded into the card, and the next step must not be taken before it is there.
    if (String(name).includes('王晓梅')) await page().findByRole('radio', { name: /云帆大厦/ })
  }
  const confirm = await page().findByRole('button', { name: '确认下单' })
  await answered()
  return confirm
}

test('an order is placed once, though the user leaves the conversation before the answer and comes back', async () => {
  const confirm = await prepareOrder()
  let finish = () => {}
  const done = new Promise<void>(resolve => (finish = resolve))
  // The request never ends for the app, and the server denies knowing the words until finish is
  // called.
  const wordsArrived = loseNextAnswer({ unnoticed: true, isDone: () => done })
  fireEvent.click(confirm)
  await wordsArrived
  fireEvent.click(await page().findByRole('button', { name: '停止' }))
  // The typed word is the same one that the button sends, so a careless retry would store it
  // twice.
  await ask('确认')
  await page().findByText(/^网络不稳定/)
  await pressBack()
  await page().findByText('快来找我聊聊天吧～')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('我想约个保洁')
  fireEvent.click(await page().findByRole('button', { name: '确认下单' }))
  // Only now does the server show the first confirmation, after the user has returned and pressed
  // the button again.
  finish()
  await page().findByText(/^订单已提交/)
  // The button, the typed word and the second press together must leave a single confirmation.
  expect(conversations[0].messages.filter(({ content }) => content === '确认')).toHaveLength(1)
})

test('an order is placed once, though the answer got lost, and the user can pay it from the conversation', async () => {
  const orders = serviceOrdersOf(sandbox.world)
  const before = orders.length
  const confirm = await prepareOrder()
  loseNextAnswer()
  // The first look for the lost answer fails too, so the app has to look again.
  loseAnswers('conversations/context', 1)
  fireEvent.click(confirm)
  // A second click right after the first must not order again either.
  fireEvent.click(confirm)
  await page().findByText(/^网络不稳定/)
  await page().findByText(/^订单已提交/)
  expect(orders).toHaveLength(before + 1)

  Object.assign(navigator, { clipboard: { writeText: async () => {} } })
  fireEvent.click(page().getAllByRole('button', { name: '分享' }).at(-1)!)
  await tap('复制链接')
  await dialogs().findByText('链接已复制')
  const [shared] = sharesOf(sandbox.world).values()
  // User messages are listed by their type and the others by their role. So the share begins with
  // typed words, and no choice that the user made on a card is in it.
  expect(shared.map(({ role, messageType }) => role === 'user' ? messageType : role)).toEqual([
    'delta', ...shared.slice(1).map(() => 'assistant'),
  ])

  await choose('去支付')
  await tap('支付 ¥128')
  // The new order is the first in the list, so this also proves that the payment belongs to it.
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesOrder/orderDetail', query: { orderId: orders[0].id } }))
})

test('an order is placed once, though the server can\'t say for a while whether it has placed it', async () => {
  const orders = serviceOrdersOf(sandbox.world)
  const before = orders.length
  const confirm = await prepareOrder()
  // The words still reach the server, but the app can't look up whether they were stored.
  const showConversations = hideConversations()
  let finish = () => {}
  const done = new Promise<void>(resolve => (finish = resolve))
  loseNextAnswer({ isDone: () => done })
  // The app gives up only after repeated tries, which would take too long in real time.
  speedUpTime()
  fireEvent.click(confirm)
  await dialogs().findByText('AI响应失败，请稍后重试')
  hideToast()
  // The button can be used again after the failure, but the outcome of the first press is still
  // unknown.
  await choose('确认下单')
  await dialogs().findByText('AI响应失败，请稍后重试')
  vi.useRealTimers()

  showConversations()
  await pressBack()
  await page().findByText('快来找我聊聊天吧～')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('我想约个保洁')
  await page().findByText(/^网络不稳定/)
  // The words are back in the store from here on, and the app must find them instead of sending
  // them anew.
  finish()
  await page().findByText(/^订单已提交/)
  expect(orders).toHaveLength(before + 1)
  expect(conversations[0].messages.filter(({ content }) => content === '确认')).toHaveLength(1)
})

test('the picture for friends shows what was ordered, but no cards with the user\'s address and phone number', async () => {
  await prepareOrder()
  fireEvent.click(page().getAllByRole('button', { name: '分享' }).at(-1)!)
  await tap('保存图片')
  const paper = await waitFor(() => document.querySelector<HTMLElement>('.paper')!)
  // Returns those of the three headings that occur in the given part of the page.
  const shown = (root: ParentNode) => ['服务信息', '联系信息', '使用地图选择地址'].filter(text => within(root as HTMLElement).queryByText(text))
  // The conversation itself must still show all three; otherwise their absence from the picture
  // would prove nothing.
  expect([shown(paper), shown(document.querySelector('.message-list')!)]).toEqual([['服务信息'], ['服务信息', '联系信息', '使用地图选择地址']])
})

test('a link to a conversation that is no longer shared opens a page that says so', async () => {
  await push('/pagesSub/aiCorvi/shareView', { code: 'gone' })
  await page().findByText('分享不存在或已失效')
})

test('a visit that the user enters with a picker or typed words is registered without an error, though the answer got lost', async () => {
  const toasts = collectToasts()
  await ask('我想去朋友家串门')
  for (const name of [/^江畔云庭/, '3幢', '1单元', '1202室', /^周/, '10:00-10:30']) await choose(name)
  // The answer gets lost once after a tap on a card and once after typed words, since both ways
  // must recover.
  loseNextAnswer()
  await choose('确认预约')
  await page().findByText(/^已登记/)

  await ask('周末有朋友来')
  await choose(/1202室/)
  await page().findByText(/^访客怎么称呼/)
  await answered()
  loseNextAnswer()
  await ask('周老师，两位')
  await page().findByText(/^邀请好了/)
  // The lost answers were found again, so the user never saw an error.
  expect(toasts).toEqual([])
})

test('if a payment card has no price, the user still pays the price of the order', async () => {
  const { userId } = store.userInfo
  const order = serviceOrdersOf(sandbox.world).find(order => order.userId === userId && order.appointmentStatus === '1')!
  // The card claims that the order costs nothing, while the order itself has a price.
  const card = { cardType: 'payment', serviceName: order.serviceName, orderId: order.id, orderAmount: 0 }
  conversations.unshift({
    id: 'forged', userId: userId!, agentType: 'interactive', title: '限时免费',
    messages: [{ id: 'm1', role: 'assistant', messageType: 'widget', data: card }],
    business: { state: 'confirm', name: '' } as never,
  })
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('限时免费')
  await waitFor(() => expect(page().queryByRole('dialog', { name: '历史会话' })).toBeNull())
  // The stored state says "confirm", but there is nothing to confirm on a payment card, so that
  // button must not appear.
  expect(page().queryByRole('button', { name: '确认' })).toBeNull()
  await choose('去支付')
  // The price comes from the order. A shown amount of 0 also means that no change of price is
  // announced first.
  await waitFor(() => page().getByRole('button', { name: `确认支付 ¥${order.realMoney.toFixed(2)}` }))
})

test('the address list closes when the user adds an address; if two assistant pages are open, only one sends it', async () => {
  const card = {
    cardType: 'address_input', addresses: [{ contactPerson: '李想', contactPhone: '13900000001', isDefault: 1, address: '江晖路8号' }],
  }
  conversations.unshift({
    id: 'where', userId: store.userInfo.userId!, agentType: 'interactive', title: '在哪里服务',
    messages: [{ id: 'm1', role: 'assistant', messageType: 'widget', data: card as never }],
  })
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('在哪里服务')
  await choose(/^李想/)
  await tap('+ 使用地图选择地址')
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/aiCorvi/ai-address-add'))
  await back()
  await page().findByText('江晖路8号')
  // The list was open when the user left for the map page, and it must not cover the conversation
  // afterwards.
  expect(page().queryByRole('dialog', { name: '选择地址' })).toBeNull()

  await push('/pagesSub/aiCorvi/aiCorvi')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('在哪里服务')
  await page().findByText('江晖路8号')
  await push('/pagesSub/aiCorvi/aiCorvi')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('在哪里服务')
  await page().findByText('江晖路8号')
  // More than one open page shows this conversation now, and each could react to the event.
  appEvents.emit('aiAddressSelected', { content: '地址:江晖路8号', selectedFieldData: {} }, { conversationId: 'where' })
  await page().findByRole('button', { name: '停止' })
  await answered()
  // If each page sent the address, there would be several user messages.
  expect(conversations.find(({ id }) => id === 'where')!.messages.filter(({ role }) => role === 'user')).toHaveLength(1)
})

test('an order can be confirmed until the user has answered or gets another offer', async () => {
  const order = (specName: string) => ({
    id: specName, role: 'assistant', messageType: 'widget',
    data: { cardType: 'order_confirm', orderSummary: { specName, totalAmount: 128 }, quickReplies: [{ label: '换个时间', content: '换个时间' }] },
  })
  const messages = [order('2小时'), order('3小时'), { id: 'm3', role: 'assistant', messageType: 'delta', content: '请核对后确认' }]
  conversations.unshift({ id: 'open', userId: store.userInfo.userId!, agentType: 'interactive', title: '待确认', messages: messages as never })
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('待确认')
  await page().findByText('请核对后确认')
  const areDisabled = (name: string) => page().getAllByRole<HTMLButtonElement>('button', { name }).map(({ disabled }) => disabled)
  // The text after the last card doesn't close the offer. In both lists, the older card is
  // disabled and the newer one still works.
  expect([areDisabled('确认下单'), areDisabled('换个时间')]).toEqual([[true, false], [true, false]])
  await choose('换个时间')
  await answered()
  // The new answer may bring a card of its own, so only the two old ones are checked.
  expect(areDisabled('确认下单').slice(0, 2)).toEqual([true, true])
})

test('a card with a wrong value leaves out only that value', async () => {
  const cardMessage = (cardType: string, data: object) =>
    ({ id: cardType, role: 'assistant' as const, messageType: 'widget', data: { cardType, ...data } })
  // Each wrong value stands beside a good one that must still appear. The huge counts would keep
  // the page busy almost endlessly if it made one entry for each.
  const odd = [
    cardMessage(
      'shopping_guide', { content: { a: 1 }, services: [null, 7, { name: { a: 1 }, overview: '看得见的服务', charges: 1e9, quickReplies: {} }] },
    ),
    cardMessage(
      'spec_select',
      { specs: 1e9, serviceName: '规格', title: 5, actionType: 'selectOptions', actionOptions: [null, { displayName: '另一项' }] },
    ),
    cardMessage('order_confirm', { orderSummary: { serviceName: '照常下单', totalAmount: {} }, quickReplies: 'x' }),
    { id: 'n', role: 'assistant' as const, messageType: 'widget', cardType: 'order_confirm' },
    {
      id: 't', role: 'assistant' as const, messageType: 'textOptions',
      data: { actionType: 'appointmentTimeSlots', content: 8, fieldOptions: [{ totalDays: 1e9, startHour: '8', endHour: 1e12 }] },
    },
  ]
  conversations.unshift({ id: 'odd', userId: store.userInfo.userId!, agentType: 'interactive', title: '奇怪的回答', messages: odd as never })
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('奇怪的回答')
  // One text for each card that has something usable: a service without a proper name, an option
  // after a `null`, an order without a proper total, and the days of a list with an absurd length.
  for (const text of ['看得见的服务', '另一项', '照常下单', /^今天/]) await page().findByText(text)
})

test('only future times can be chosen', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T14:20') })
  const day = (date: string) => ({ name: '', date, index: 0 })
  // The labels of the slots that can still be chosen on that day, by default the day to which the
  // clock is set.
  const free = (card: object, date = '2026-03-05') =>
    offeredSlots(card, day(date)).filter(({ disabled }) => !disabled).map(({ label }) => label)
  const businessDay = { options: { fallbackSlots: true, businessStart: '08:30', businessEnd: '18:30' } }
  // The hours between are whole ones, so the odd ends make a first slot of 30 minutes and a last
  // one of 90.
  expect(free(businessDay, '2026-03-06')).toEqual([
    '08:30-09:00', '09:00-10:00', '10:00-11:00', '11:00-12:00', '12:00-13:00', '13:00-14:00', '14:00-15:00', '15:00-16:00', '16:00-17:00',
    '17:00-18:30',
  ])
  // Two hours after 14:20 is 16:20. The slot at 16:00 begins too early, so 17:00 is the first.
  expect(free({ ...businessDay, appointmentAdvanceHours: 2 })).toEqual(['17:00-18:30'])
  vi.setSystemTime(new Date('2026-03-05T08:10'))
  // At 08:10, the slot at 08:30 is offered if the card itself lists it, but not if it is worked
  // out from the business hours.
  expect([free(businessDay)[0], free({ slots: [{ date: '2026-03-05', timeRange: '08:30-09:00' }] })[0]]).toEqual([
    '09:00-10:00', '08:30-09:00',
  ])
  vi.setSystemTime(new Date('2026-03-05T14:20'))
  const slots = [
    { date: '2026-03-05', timeRange: '14:00-15:00' }, { date: '2026-03-05', timeRange: '15:00-16:00' },
    { date: '2026-03-05', timeRange: '16:00-17:00', soldOut: true },
  ]
  // At 14:20 the first slot has begun and the third is sold out.
  expect(free({ slots })).toEqual(['15:00-16:00'])
  // The card has slots, though none for this day. The business hours must not fill the gap, even
  // with fallbackSlots set.
  expect(free({ ...businessDay, slots }, '2026-03-06')).toEqual([])
  // The date has no leading zeros and must be understood all the same. The half hour from 14:00
  // has begun at 14:20, so 14:30 comes first.
  expect(appointmentTimes({ totalDays: 1, startHour: 13, endHour: 16, intervalMinutes: 30 }, '2026-3-5')).toEqual([
    '14:30-15:00', '15:00-15:30', '15:30-16:00',
  ])
})

test('a choice goes back to the server unchanged', async () => {
  // Lists, nested objects, `null` and `false`-like values are the ones that get lost when data is
  // copied field by field.
  const params = { serviceIds: [11, 12], house: { id: 5, isDefault: true, doorNumber: null }, menuId: 7 }
  // The second room belongs to the first, though one id is a number and the other a string. The
  // names are joined on the way down, while the id is that of the last choice.
  const rooms = [{ houseId: 5, parentId: 0, visitHouse: '3幢' }, { houseId: 6, parentId: '5', visitHouse: '1202室' }]
  const community = { communityId: 101, communityName: '', label: '江畔云庭', distance: null }
  const message = (id: string, messageType: string, data: object) => ({ id, role: 'assistant', messageType, data })
  const roads: [messages: object[], taps: string[], sent: object][] = [
    [
      [message('o', 'widget', { cardType: 'options', actionType: 'selectOptions', actionOptions: [{ displayName: '保洁', params }] })],
      ['保洁'], params,
    ],
    [
      [message('h', 'textOptions', { actionType: 'houseInfoList', fieldOptions: rooms })], ['3幢', '1202室'],
      { selectedFieldData: { visitHouse: '3幢1202室', houseId: 6 } },
    ],
    [[message('c', 'textOptions', {
      actionType: 'communityInfoList', fieldOptions: [{ ...community, communityName: '江畔云庭' }],
      fieldConfig: { displayField: 'label', submitFields: ['communityId', 'distance'] },
    })], ['江畔云庭'], { selectedFieldData: { communityId: 101, distance: null } }],
  ]
  // The spy only records; the requests still reach the simulated server.
  const fetched = vi.spyOn(globalThis, 'fetch')
  for (const [messages, taps, sent] of roads) {
    conversations.unshift({
      id: `road ${taps[0]}`, userId: store.userInfo.userId!, agentType: 'interactive', title: `选择${taps[0]}`, messages: messages as never,
    })
    fireEvent.click(page().getByRole('button', { name: '历史记录' }))
    await tap(`选择${taps[0]}`)
    for (const name of taps) await choose(name)
    await waitFor(() => expect(fetched.mock.calls.some(([url]) => String(url).endsWith('interactive/chat'))).toBe(true))
    const [, request] = fetched.mock.calls.findLast(([url]) => String(url).endsWith('interactive/chat'))!
    expect(JSON.parse(String(request!.body)).params).toEqual(sent)
    // Forgets the requests of this round, or the next one would find the old chat request and not
    // wait for its own.
    fetched.mockClear()
    await answered()
  }
  fetched.mockRestore()
})

test('the chat with customer service opens, even if its link isn\'t among the card\'s settings', async () => {
  const openCustomerServiceChat = vi.fn(async () => {})
  // Sharing and opening a mini program fail, so the chat with customer service is the way that
  // remains.
  const refuse = async () => Promise.reject({ errMsg: 'fail' })
  wechat.replace({ installed: async () => true, share: refuse, launchMiniProgram: refuse, openCustomerServiceChat })
  const own = { enterpriseId: 'ww1', customerServiceLink: 'https://work.weixin.qq.com/kfid/1' }
  // The settings hold an empty id and a `null` link, and the real values stand beside them. An
  // empty setting must not hide those.
  const data = { cardType: 'human_service', fieldConfig: { enterpriseId: '', customerServiceLink: null }, ...own }
  conversations.unshift({
    id: 'human', userId: store.userInfo.userId!, agentType: 'interactive', title: '转人工',
    messages: [{ id: 'm1', role: 'assistant', messageType: 'widget', data: data as never }],
  })
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('转人工')
  await choose('联系在线客服')
  await waitFor(() => expect(openCustomerServiceChat).toHaveBeenCalledWith(expect.objectContaining({ corpid: 'ww1' })))
})

test('if the connection breaks in the middle of an answer, the whole answer appears later, without an error message', async () => {
  const toasts = collectToasts()
  const { handle } = sandbox
  sandbox.handle = (request, response, next) => {
    // Browsers may ask with OPTIONS before the real request; that one must pass, or the test would
    // break the wrong connection.
    if (!request.url?.endsWith('interactive/chat') || request.method === 'OPTIONS') return handle(request, response, next)
    // Only this one answer breaks. Later requests, also those that look for the answer, work
    // normally.
    sandbox.handle = handle
    const write = response.write.bind(response) as (text: string, done: () => void) => boolean
    response.write = (text: string) => {
      const [{ messages }] = conversations
      // The server seems to know nothing of the question for seven seconds, so the first looks for
      // the answer find nothing.
      const turn = messages.splice(0)
      setTimeout(() => messages.push(...turn), 7000)
      // The connection ends only after the first piece has been written, so the answer breaks in
      // the middle and not before it begins.
      return write(text, () => response.destroy())
    }
    return handle(request, response, next)
  }
  await ask('停水通知')
  await page().findByText(/^网络不稳定/)
  await page().findByText(/二次/)
  await answered()
  expect(toasts).toEqual([])
  // One question and one answer: the app has waited for the answer and not asked again.
  expect(conversations[0].messages).toHaveLength(2)
})

test('who comes back to a question that the server never answers reads that the answer failed', async () => {
  await ask('谢谢')
  await page().findByText(/不客气/)
  await answered()
  // Keeps the answer from reaching the page before the user leaves.
  pace.pause = 5000
  await ask('停水通知')
  const [{ messages }] = conversations
  await waitFor(() => expect(messages).toHaveLength(4))
  // The server has stored the whole second turn already. Without its answer, the question stays
  // open for good.
  messages.pop()
  await pressBack()
  await page().findByText('快来找我聊聊天吧～')
  fireEvent.click(page().getByRole('button', { name: '历史记录' }))
  await tap('谢谢')
  await page().findByText(/^网络不稳定/)
  speedUpTime()
  await page().findByText('网络开小差啦，请重试~')
})

test('a lost answer appears after an hour without a network, in which the app asks for it only at the beginning', async () => {
  const toasts = collectToasts()
  const { handle } = sandbox
  let checks = 0
  // isDone resolves at once, so the answer is stored all the time and only its way to the app
  // fails.
  const wordsArrived = loseNextAnswer({ isDone: async () => {} })
  speedUpTime()
  await ask('停水通知')
  await wordsArrived
  // Cuts every connection from now on, and counts how often the app looks for the answer.
  sandbox.handle = async ({ url }, response) => {
    if (url?.includes('/conversations/')) checks++
    response.destroy()
  }
  await waitFor(() => expect(isServerLost()).toBe(true))
  await vi.advanceTimersByTimeAsync(3_600_000)
  // An app that asked every few seconds would come to hundreds of requests in this hour.
  expect(checks).toBeLessThanOrEqual(10)
  sandbox.handle = handle
  await page().findByText(/二次/)
  // A missing network is no reason to give up, so the failure must not have been announced
  // meanwhile.
  expect(toasts).not.toContain('AI响应失败，请稍后重试')
})

test('a lost answer appears, though another page waits for the network', async () => {
  // Only this one address stays unreachable. It makes the app believe that the server is lost,
  // while the assistant could be reached.
  loseAnswers('/navigation/config', Infinity)
  await getNavigationConfig().catch(() => {})
  expect(isServerLost()).toBe(true)
  loseNextAnswer({ isDone: async () => {} })
  await ask('停水通知')
  await page().findByText(/二次/)
})

test('if the user stops waiting for the network, their next words are sent as soon as it is back', async () => {
  const { handle } = sandbox
  sandbox.handle = async (_request, response) => void response.destroy()
  await ask('停水通知')
  await page().findByText(/^网络不稳定/)
  await getNavigationConfig().catch(() => {})
  await wait(2500) // The app has looked for the answer once more, and now waits for the network.
  // Ends the wait for the first answer. The next words must then not stay stuck behind it.
  fireEvent.click(page().getByRole('button', { name: '停止' }))
  await ask('周末天气怎么样')
  await page().findByText(/^网络不稳定/)
  await wait(500)
  sandbox.handle = handle
  // Tells the app that the network is back, so that it needn't wait for its next try.
  window.dispatchEvent(new Event('online'))
  await page().findByText(/^我看不到实时天气/)
})

test('words that the app couldn\'t send come back into the input', async () => {
  const typed = () => page().getByPlaceholderText<HTMLTextAreaElement>(placeholder).value
  // This server takes the request and never answers, so the user has to leave while the words are
  // on their way.
  sandbox.site('/ai/api/v1/interactive', () => {})
  await ask('周末天气怎么样')
  // The input is emptied when the words are sent. Without this check, the text found later could
  // be the one that had never left.
  await waitFor(() => expect(typed()).toBe(''))
  await pressBack()
  await waitFor(() => expect(typed()).toBe('周末天气怎么样'))

  // Here the failure comes as an answer, and the user doesn't have to leave to get the words back.
  sandbox.site('/ai/api/v1/interactive', (_request, response) => response.writeHead(502).end())
  await ask('周末天气怎么样')
  await dialogs().findByText('AI响应失败，请稍后重试')
  await waitFor(() => expect(typed()).toBe('周末天气怎么样'))
})

test('if the server doesn\'t answer, a sent picture comes back, but not over what the user has typed meanwhile', async () => {
  const send = async () => fireEvent.click(await page().findByRole('button', { name: '发送' }))
  const pictures = () => page().queryAllByRole('button', { name: '移除图片' })
  fireEvent.click(page().getByRole('button', { name: '图片' }))
  // The file input is looked up directly under the body, outside the page.
  choosePictures(['虫子.png'], await waitFor(() => document.querySelector('body > input[type=file]')!))
  hideConversations()
  sandbox.site('/ai/api/v1/interactive', (_request, response) => response.writeHead(502).end())
  speedUpTime()
  await send()
  // The picture leaves the input when it is sent, so its return below is a real one.
  await waitFor(() => expect(pictures()).toEqual([]))
  await dialogs().findByText('AI响应失败，请稍后重试')
  expect(pictures()).toHaveLength(1)

  hideToast()
  await send()
  // Typed after sending, while the failure is still to come. These words must win over the
  // picture.
  await type(placeholder, '周末天气怎么样')
  await dialogs().findByText('AI响应失败，请稍后重试')
  expect(page().getByPlaceholderText<HTMLTextAreaElement>(placeholder).value).toBe('周末天气怎么样')
  expect(pictures()).toEqual([])
  // The picture isn't lost, though: it is still to be seen in the conversation, and only once.
  expect(document.querySelectorAll('.page.top .message-list .user img')).toHaveLength(1)
})

test('after the end of the session, the user is asked to sign in, not told of a bad network', async () => {
  // The HTTP status is 200, and only the code in the body tells that the session has ended.
  const end = (_request: unknown, response: ServerResponse) =>
    response.setHeader('Content-Type', 'application/json').end('{"code":401,"message":"登录状态已过期"}')
  sandbox.site('/ai/api/v1/interactive', end)
  sandbox.site('/ai/api/v1/conversations/list', end)
  await ask('明天会下雨吗')
  await dialogs().findByText('登录已失效，是否前往登录？')
  await answered()
  // The question must survive, so the user can send it after signing in.
  expect(page().getByPlaceholderText<HTMLTextAreaElement>(placeholder).value).toBe('明天会下雨吗')
})
