/*
 * Runs the pages on which a worker handles orders against the sandbox server: answering an offer,
 * writing a note, moving a visit, clocking in and clocking out. One worker signs in for all tests,
 * and the orders are the sandbox's own objects, so a test changes an order to play the customer
 * and reads it to see what was stored. These changes last, so the order of the tests matters.
 * Handlers that refuse are replaced again by `workOrders(sandbox)`, and the function that
 * `delayAnswers` returns releases the answers it holds back.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { lifecycle } from '@/platform/lifecycle'
import { pressBack, refreshTopPage, topPage } from '@/platform/pages'
import { position } from '@/platform/position'
import { wait } from '@/platform/timers'
import { workOrders } from '~/sandbox/features/housekeeping/workOrders'
import { dispatchIdOf, serviceOrdersOf, type StoredServiceOrder } from '~/sandbox/features/serviceOrders/serviceOrders'
import { Refusal } from '~/sandbox/http'
import { choosePictures, dialogs, collectToasts, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, restoreGuarantees, rewriteAnswers, sandbox } from '~/test/sandbox'
import { dayMessage, isDueAt } from '../parts/visit/times'

const orders = serviceOrdersOf(sandbox.world)
/**
 * This searches anew at each call and skips orders that were refused, so the same arguments can
 * give another order after a test has changed one. It gives undefined if none matches, despite the
 * type.
 */
const orderOf = (state: string, userId = '1') =>
  orders.find(order => order.appointmentStatus === state && order.userId === userId && order.work?.receiveStatus !== '3')!
const list = '/pagesOrder/housekeeping-service/order'
const detail = `${list}-details`
/**
 * The error makes `waitFor` try again until the card shows the text, so this also waits for a card
 * to change.
 */
const cardOf = (order: StoredServiceOrder, text: string) => waitFor(() => {
  const card = [...document.querySelectorAll<HTMLElement>('.page.top article')]
    .find(({ textContent }) => textContent!.includes(order.title!) && textContent!.includes(text))
  if (!card) throw new Error(`no ${order.title} with the text ${text}`)
  return card
})
/**
 * The button's name is also the text that the card must have, so this waits until the order offers
 * that action.
 */
const press = async (button: string, order: StoredServiceOrder) =>
  fireEvent.click(within(await cardOf(order, button)).getByRole('button', { name: button }))
const place = sandbox.world.communities[0]
/** `north` is in metres. */
const standAt = (north: number, accuracy?: number) => position.replace({
  isOn: async () => true, openSettings: async () => {},
  // One degree of latitude counts as 111,195 m, so 100.5 m is about 0.0009 degrees. Only the
  // latitude moves, because the length of a degree of longitude depends on the latitude.
  locate: async () => ({ longitude: Number(place.longitude), latitude: Number(place.latitude) + north / 111195, accuracy }),
})

beforeAll(async () => {
  await openApp()
  await signIn('13800000006')
})

// Both ends of the slot count: a visit from 10 to 11 is due at 11:00:00 but not at 11:00:01. A
// slot may end at 24:00 or include seconds, and a visit without a slot is due all day.
test.each([
  ['09:59:59', '10:00-11:00', false], ['10:00:00', '10:00-11:00', true],
  ['11:00:00', '10:00-11:00', true], ['11:00:01', '10:00-11:00', false],
  ['23:30:00', '23:00-24:00', true], ['03:00:00', '', true], ['11:00:01', '10:00:00-11:00:00', false],
])('at %s a visit of %s is due: %s', (time, slot, isDue) => {
  const now = new Date(`2026-03-08T${time}`).getTime()
  expect(isDueAt(now, { appointmentTime: `2026-03-08 ${slot}` })).toBe(isDue)
})

test('a worker who comes on another day is told why they can\'t clock in', () => {
  // The test may run at any hour, so today's visit must give no message even outside 09:00 to
  // 10:00: only the day matters here.
  const on = (days: number) => dayMessage({ appointmentTime: `${dayjs().add(days, 'day').format('YYYY-MM-DD')} 09:00-10:00` })
  expect([-1, 0, 1].map(on)).toEqual(['请联系客服人员补卡签到', '', '未到服务当天，不可签到'])
})

// Codes without a tab fall back to the first one. "length" is among them because arrays have a
// property of that name, so a plain lookup by the code would find something.
test.each([
  ['2', '服务中'], ['9', '待接单'], ['length', '待接单'], ['', '待接单'],
])('the status "%s" in the page\'s address opens the tab %s', async (code, name) => {
  await openApp(`${list}?appointmentStatus=${code}`)
  await waitFor(() => expect(page().getByRole('tab', { selected: true }).textContent).toContain(name))
})

test('an order without a time limit can be accepted', async () => {
  // `rewriteAnswers` returns the function that undoes it, which runs even if the test fails.
  onTestFinished(rewriteAnswers('/queryEmployOrderData', order => ({ ...order, countdown: null })))
  await openApp(list)
  const card = await cardOf(orderOf('2'), '接单')
  // Two seconds are enough for a countdown to tick. If null counted as zero, the button would be
  // disabled by then.
  await wait(2000)
  expect(within(card).getByRole('button', { name: '接单' })).toMatchObject({ disabled: false })
})

test('the worker can accept or refuse an order until its time is up, and must give a reason for refusing it', async () => {
  const [expired, refused] = [orderOf('6'), orderOf('2')]
  await openApp(list)
  await page().findByText('您有3个新的待接订单，请注意查收')
  // The order runs out 2.5 seconds from now, so the page sees it expire by its own countdown. It
  // then no longer counts as new, and the number falls from 3 to 2.
  expired.work!.takeBefore = Date.now() + 2500
  await openApp(list)
  const card = await cardOf(expired, '已超时')
  expect(within(card).getByRole<HTMLButtonElement>('button', { name: '接单' }).disabled).toBe(true)
  page().getByText('您有2个新的待接订单，请注意查收')

  await press('拒单', refused)
  await tap('确定拒绝')
  await dialogs().findByText('请输入拒单原因')
  // The refusal without a reason wasn't sent, so the offer is still open.
  expect(refused.work!.receiveStatus).toBe('1')
  await type('请输入拒单原因', '时间冲突')
  const refuse = () => {
    throw new Refusal('系统繁忙')
  }
  // Reading the order is refused only from this answer on, so reads before it still work.
  // Afterwards the app can't look up what became of the offer, and must show the error instead of
  // success.
  sandbox.put('/app/benefit/serviceProviderEmployee/receiveOrder', () => {
    sandbox.get('/app/benefit/serviceProviderEmployee/:id', refuse)
    return refuse()
  })
  await tap('确定拒绝')
  await dialogs().findByText('系统繁忙')
  // The sheet gets time to close by mistake. It must stay open with the reason in it, because the
  // next tap sends that reason without typing it again.
  await wait(500)
  expect(page().getByPlaceholderText('请输入拒单原因').closest<HTMLElement>('.van-popup')!.style.display).not.toBe('none')
  workOrders(sandbox)
  // The refusal is stored but its answer gets lost, and the worker must still read that it
  // succeeded.
  loseAnswers('/receiveOrder', 1)
  await tap('确定拒绝')
  await dialogs().findByText('已拒单')
  expect(refused.work).toMatchObject({ receiveStatus: '3', rejectReason: '时间冲突' })

  const cancelled = orderOf('2', '2') ?? orderOf('2')
  await press('接单', cancelled)
  await page().findByText(/^剩余接单时间/)
  await wait(500)
  // The customer cancels after the worker has opened the sheet. The app must notice this before it
  // accepts, so the offer stays unanswered.
  cancelled.appointmentStatus = '9'
  // The cards have buttons of the same name, and the one in the sheet comes last in the page.
  fireEvent.click(page().getAllByRole('button', { name: '接单' }).at(-1)!)
  await dialogs().findByText('客户已取消订单，无需上门')
  expect(cancelled.work!.receiveStatus).toBe('1')
  await pressBack()

  await tap('已拒单')
  fireEvent.click(await cardOf(refused, '已拒单'))
  await waitFor(() => page().getByText('时间冲突'))
  expect(page().queryByText('开始签到')).toBeNull()
})

test('the sheet for a note can\'t be closed while the note is being sent', async () => {
  await openApp(`${list}?appointmentStatus=1`)
  await press('备注', orderOf('3'))
  await type(/^可记录客户沟通情况/, '带梯子')
  // The request reaches the server and only its answer waits. That is why the note is already
  // stored below while the sheet still says that it is being sent.
  const letThrough = delayAnswers('/workOrderRemark')
  await tap('保存')
  await waitFor(() => expect(orderOf('3').work!.remark).toBe('带梯子'))
  const sheet = document.querySelector<HTMLElement>('.page.top .form-sheet')!
  fireEvent.click(sheet.querySelector('.van-popup__close-icon')!)
  await dialogs().findByText('正在提交，请稍候')
  await pressBack()
  // An empty `display` means that the sheet is still visible, and the path shows that going back
  // didn't leave the list either.
  expect([sheet.style.display, topPage()!.path]).toEqual(['', list.slice(1)])
  letThrough()
  await dialogs().findByText('保存成功')
  await waitFor(() => expect(sheet.style.display).toBe('none'))
})

test('the worker can change the note and the time of an order, and an empty note deletes the old one', async () => {
  const order = orderOf('3')
  await openApp(`${list}?appointmentStatus=1`)
  // The second round saves an empty text over the note from the first, and the card must then show
  // no note at all.
  for (const note of ['带梯子', '']) {
    await press('备注', order)
    await type(/^可记录客户沟通情况/, note)
    await tap('保存')
    await waitFor(() => expect(order.work!.remark).toBe(note))
    await waitFor(() => expect(page().queryAllByText('备注：带梯子')).toHaveLength(note ? 1 : 0))
  }
  const choose = async (slot: string) => {
    await press('修改时间', order)
    await tap('明天')
    await tap(slot)
    await tap('确定')
  }
  // The server refuses the first slot. The worker closes the sheet and picks another one, and the
  // reason typed before must still be there.
  sandbox.put('/app/benefit/serviceProviderEmployee/appointmentTime', () => {
    throw new Refusal('该时段已有其他订单')
  })
  await choose('15:00-16:00')
  await type(/^请输入改约原因/, '客户临时出差，家里没人')
  await tap('确认修改')
  await dialogs().findByText('该时段已有其他订单')
  workOrders(sandbox)
  await pressBack()
  await choose('16:00-17:00')
  await page().findByDisplayValue('客户临时出差，家里没人')
  loseAnswers('/appointmentTime', 1)
  await tap('确认修改')
  await dialogs().findByText('修改成功')
  const moved = `${dayjs().add(1, 'day').format('YYYY-MM-DD')} 16:00-17:00`
  // The page shows the slot with a long dash, while the stored text has a hyphen.
  await page().findByText('明天 16:00–17:00', { selector: 'dd time' })
  expect(order.appointmentTime).toBe(moved)
})

test('a note that the server refused is still in its field when the worker returns, unless it was changed elsewhere', async () => {
  const order = orderOf('3')
  const placeholder = /^可记录客户沟通情况/
  const note = () => page().findByPlaceholderText<HTMLTextAreaElement>(placeholder)
  async function write(text: string, answer: string) {
    await type(placeholder, text)
    await tap('保存')
    await dialogs().findByText(answer)
  }
  const inSheet = async () => {
    await openApp(`${list}?appointmentStatus=1`)
    await press('备注', order)
  }
  // The sheet in the list and the order's own page share the unsent note, so the test writes in
  // one and reads in the other.
  const onItsPage = () => openApp(`${detail}?dispatchId=${dispatchIdOf(order)}`)
  const refuse = () => sandbox.put('/app/benefit/serviceProviderEmployee/workOrderRemark', () => {
    throw new Refusal('系统繁忙')
  })
  refuse()
  await inSheet()
  await write('门铃坏了，请先打电话', '系统繁忙')
  await onItsPage()
  await waitFor(async () => expect((await note()).value).toBe('门铃坏了，请先打电话'))
  workOrders(sandbox)
  await write('门铃坏了', '保存成功')
  // This text is refused after another one was saved, so the unsent text must win over the saved
  // one as long as nobody else changes the note.
  refuse()
  await write('门铃坏了，狗很友好', '系统繁忙')
  await inSheet()
  await waitFor(async () => expect((await note()).value).toBe('门铃坏了，狗很友好'))
  workOrders(sandbox)
  // The stored note is no longer the one that the worker started from, so the newer note replaces
  // the unsent text.
  order.work!.remark = '门铃修好了'
  await inSheet()
  await waitFor(async () => expect((await note()).value).toBe('门铃修好了'))
})

test.each([[98, '0'], [101, '1']])('more than 100 m from the door, clocking in needs a reason: %i m', async (metres, exceptionType) => {
  standAt(metres + 0.5) // The calculated distance isn't exact.
  const order = orderOf('3', '2')
  // A slot of the whole day makes the visit due at whatever hour the test runs.
  order.appointmentTime = `${dayjs().format('YYYY-MM-DD')} 00:00-24:00`
  await openApp(`${list}?appointmentStatus=1`)
  await press('立即签到', order)
  await page().findByText(new RegExp(`距服务地址 ${metres}m`))
  // The button in the sheet has the running time in its name, which tells it apart from the button
  // on the card.
  const clockIn = () => fireEvent.click(page().getByRole('button', { name: /^立即签到 \d\d:\d\d:\d\d$/ }))
  if (exceptionType === '1') {
    clockIn()
    await dialogs().findByText('请输入异常原因')
    await type('异常打卡请输入原因', '客户临时改到对面楼')
  }
  clockIn()
  await dialogs().findByText('请上传凭证')
  loseAnswers('/app/benefit/serviceOrderCheckLog', 1)
  // The upload and the read of the order are held back, so the tap on the button comes well before
  // the clock-in can be sent.
  const letThrough = [delayAnswers('/oss/upload'), delayAnswers(`/serviceProviderEmployee/${dispatchIdOf(order)}`)]
  choosePictures(['door.png'])
  await page().findByText('上传中')
  clockIn()
  const tappedAt = dayjs().format('YYYY-MM-DD HH:mm:ss')
  // The pause is longer than one second, so a time taken at sending would be later than
  // `tappedAt`. The format sorts by time, so comparing the texts is enough.
  await wait(1100)
  letThrough.forEach(letOne => letOne())
  const { checkLogs } = order.work!
  await waitFor(() => expect(checkLogs).toHaveLength(1))
  expect(checkLogs[0].recordTime).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/)
  expect(checkLogs[0].recordTime <= tappedAt).toBe(true)
  // The stored time is changed to one that the app can't know, which proves that the page shows
  // the server's record and not its own clock.
  checkLogs[0].recordTime = '2026-01-01 08:00:07'
  await page().findByText('打卡时间：2026-01-01 08:00:07')
  // This takes the log out of the order as well, so that the next case starts without a clock-in.
  const [log] = checkLogs.splice(0)
  expect(log).toMatchObject({ exceptionType, status: exceptionType, checkAddress: expect.stringContaining('江畔云庭') })
})

test('a worker who seems to be too far from the door is told if only the position is rough', async () => {
  const order = orderOf('3', '2')
  order.appointmentTime = `${dayjs().format('YYYY-MM-DD')} 00:00-24:00`
  // With an error of 300 m, a worker measured at 400 m could be 100 m from the door. With an error
  // of 60 m it is at least 340 m, so the hint about the rough position goes away but the warning
  // stays.
  standAt(400, 300)
  await openApp(`${list}?appointmentStatus=1`)
  await press('立即签到', order)
  await page().findByText('地址异常：当前定位不在签到范围内')
  page().getByText('定位不够精确，误差约300m')
  standAt(400, 60)
  fireEvent.click(page().getByRole('button', { name: '重新定位' }))
  await waitFor(() => expect(page().queryByText(/^定位不够精确/)).toBeNull())
  page().getByText('地址异常：当前定位不在签到范围内')
})

test('without a signal, a clock-in waits for the network, and keeps the time and the place of its tap', async () => {
  standAt(0)
  const order = orderOf('3', '2')
  order.appointmentTime = `${dayjs().format('YYYY-MM-DD')} 00:00-24:00`
  await openApp(`${list}?appointmentStatus=1`)
  await press('立即签到', order)
  await page().findByText(/^距服务地址/)
  // The network fails from the upload on, so the clock-in is tapped with neither a picture on the
  // server nor a way to send it.
  const goOnline = goOfflineAfter('/oss/upload')
  choosePictures(['door.png'])
  await page().findByText(/上传失败/)
  fireEvent.click(page().getByRole('button', { name: /^立即签到 \d\d:\d\d:\d\d$/ }))
  const tappedAt = dayjs().format('YYYY-MM-DD HH:mm:ss')
  await wait(1100)
  // The worker is 5 km away when the network returns. The log must still have no exception,
  // because the tap was made at the door.
  standAt(5000)
  fireEvent.click(page().getByRole('button', { name: '重新定位' }))
  await wait(200)
  goOnline()
  const { checkLogs } = order.work!
  await waitFor(() => expect(checkLogs).toHaveLength(1))
  // The file id must not be empty: the picture that failed before has to be uploaded again ahead
  // of the clock-in.
  expect(checkLogs[0]).toMatchObject({ exceptionType: '0', urlImg: expect.stringMatching(/./) })
  expect(checkLogs[0].recordTime <= tappedAt).toBe(true)
})

test('a worker can\'t clock in twice, even if the list doesn\'t say that they have clocked in', async () => {
  const order = orderOf('4')
  // The list now shows the order as in service but without its logs, so the page can't learn from
  // the list that the worker has clocked in.
  onTestFinished(rewriteAnswers('/queryEmployOrderData', row => ({ ...row, appointmentStatus: '4', checkLogList: null })))
  await openApp(`${list}?appointmentStatus=2`)
  const card = await cardOf(order, '完成签到')
  const letThrough = delayAnswers(`/serviceProviderEmployee/${dispatchIdOf(order)}`)
  fireEvent.click(card)
  await awaitPage('pagesOrder/housekeeping-service/order-details')
  await page().findByText(order.title!)
  // The order's own data is still held back here. Until it comes, the page must not offer to clock
  // in.
  expect(page().queryByText('开始签到')).toBeNull()
  letThrough()
  await page().findByText('完成签到')
})

test('clocking out stores the same place as clocking in, and a worker who has closed the sheet reads how it ended', async () => {
  const order = orderOf('4')
  order.work!.checkLogs[0].checkAddress = '听雨路78号门口'
  const { handle } = sandbox
  onTestFinished(() => void (sandbox.handle = handle))
  // The list's answers lose `checkLogList`, because the key is renamed on its way out. The app
  // therefore has to get the address of the clock-in from elsewhere.
  sandbox.handle = (request, response, next) => {
    if (request.url?.includes('queryEmployOrderData')) {
      // Without this header the answer isn't compressed, so the key can be found in it as plain
      // text.
      delete request.headers['accept-encoding']
      const end = response.end.bind(response) as (text: string) => typeof response
      response.end = (text?: unknown) => end(String(text).replaceAll('"checkLogList"', '"other"'))
    }
    return handle(request, response, next)
  }
  await openApp(`${list}?appointmentStatus=2`)
  sandbox.post('/app/benefit/serviceOrderCheckLog', () => {
    throw new Refusal('系统繁忙')
  })
  // The first round meets the handler that refuses. The usual handlers return at its end, so the
  // second round succeeds.
  for (const outcome of ['完成签到未提交', '完成签到成功']) {
    await press('完成签到', order)
    await page().findByText(/^上传完成签到图片/)
    const letThrough = delayAnswers('/oss/upload')
    choosePictures(['done.png'])
    await page().findByText('上传中')
    fireEvent.click(page().getAllByRole('button', { name: '完成签到' }).at(-1)!)
    // The worker closes the sheet while the picture uploads.
    fireEvent.click(document.querySelector('.page.top .form-sheet .van-popup__close-icon')!)
    letThrough()
    // The sheet is already closed, so a message is the way for the worker to learn the outcome,
    // whether good or bad.
    await dialogs().findByText(outcome)
    workOrders(sandbox)
  }
  await tap('知道了', dialogs)
  await waitFor(() =>
    expect(order.work!.checkLogs.at(-1)).toMatchObject({ checkInStatus: '3', checkAddress: '听雨路78号门口', urlImg: expect.any(String) }))
})

test('if the customer moves a visit, the worker sees the new time before changing it, and can\'t clock in on another day', async () => {
  const order = orderOf('3', '2')
  const on = (days: number, hours: string) => `${dayjs().add(days, 'day').format('YYYY-MM-DD')} ${hours}`
  standAt(0)
  order.appointmentTime = on(0, '00:00-24:00')
  await openApp(`${list}?appointmentStatus=1`)
  await press('修改时间', order)
  await tap('后天')
  await tap('16:00-17:00')
  await tap('确定')
  await page().findByText('新上门时间：')
  // The customer moves the visit while the worker has already chosen a new time. The worker's
  // change must not overwrite this one unseen.
  order.appointmentTime = on(0, '01:00-23:00')
  await tap('确认修改')
  await dialogs().findByText('客户刚修改了订单，请核对后再操作')
  await page().findByText('今天 01:00–23:00', { selector: '.changed *' })
  expect(order.appointmentTime).toBe(on(0, '01:00-23:00'))
  // The button must have stopped loading before going back, because a sheet that is still sending
  // may refuse to close.
  await waitFor(() => expect(document.querySelector('.page.top .van-button--loading')).toBeNull())
  await pressBack()

  await press('立即签到', order)
  await page().findByText(/^距服务地址/)
  // The visit moves to tomorrow while the sheet for clocking in is open. The refresh brings the
  // new day, and the sheet has to close with the reason.
  order.appointmentTime = on(1, '09:00-10:00')
  refreshTopPage()
  await dialogs().findByText('未到服务当天，不可签到')
  await waitFor(() => expect(page().queryByText(/^距服务地址/)).toBeNull())
})

test('a worker who moves a visit to another day sees only the message that the time was changed', async () => {
  const order = orderOf('3', '2')
  standAt(0)
  order.appointmentTime = `${dayjs().format('YYYY-MM-DD')} 00:00-24:00`
  await openApp(`${list}?appointmentStatus=1`)
  await press('立即签到', order)
  await page().findByText(/^距服务地址/)
  // The sheet for clocking in was opened and closed before the visit moves. It must not react to
  // the new day with its own message that clocking in isn't possible.
  await pressBack()
  const toasts = collectToasts()
  await press('修改时间', order)
  await tap('后天')
  await tap('16:00-17:00')
  await tap('确定')
  await tap('确认修改')
  await cardOf(order, '16:00–17:00')
  // The comparison covers the whole list, so any second message fails the test.
  expect(toasts).toEqual(['修改成功'])
})

test('an order that came while the app was in the background can be accepted, and shows how much time is left', async () => {
  restoreGuarantees('order')
  await openApp(list)
  await page().findAllByText('接单')
  lifecycle.emit('hide')
  // The clock jumps ahead by 10 minutes, as if the app had been in the background that long. Only
  // `Date` is replaced and it keeps running, so timers work as usual.
  vi.useFakeTimers({ now: Date.now() + 600_000, toFake: ['Date'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  const order = orderOf('3', '2')
  // The list begins with the earliest visit.
  Object.assign(order, { appointmentStatus: '2', appointmentTime: dayjs().format('YYYY-MM-DD 00:00-01:00') })
  // The offer is open for 5 minutes from the new time. A countdown that began when the app was
  // hidden would already have run out after those 10 minutes.
  Object.assign(order.work!, { receiveStatus: '1', takeBefore: Date.now() + 300_000 })
  lifecycle.emit('show')
  await tap('有新内容')
  // The text matches any time left from 4:50 to 4:59, so it still fits after the two seconds
  // below, during which a wrong countdown would disable the button.
  const card = await cardOf(order, '00:04:5')
  await wait(2000)
  expect([card.textContent, within(card).getByRole('button', { name: '接单' })])
    .toMatchObject([expect.stringMatching(/00:04:5\d/), { disabled: false }])
})
