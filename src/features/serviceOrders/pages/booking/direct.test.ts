/*
 * Drives the running app against the sandbox server, on the pages that pay for a visit, record its
 * address and show the result. The tests share one signed-in session and one live `order` from the
 * sandbox world, so a change to that object acts like a change on the server. Tests that need a
 * certain state write it into the order before they open a page. Others replace the phone's map or
 * position, or hold back the server's answers, to fix the moment at which something arrives.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { listUserAddressManage } from '@/api/address'
import { phoneMap } from '@/platform/map'
import { back, pageStack } from '@/platform/pages'
import { position, type Position } from '@/platform/position'
import { wait } from '@/platform/timers'
import { noteUserAnswer } from '@/utils/permission/refusals'
import { bookOrder, serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { endTrade, providerOf, tradesOf } from '~/sandbox/ground/payments'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, sandbox } from '~/test/sandbox'

const { world } = sandbox
/**
 * Found once, when the module loads, by its user and state. The tests change its state later, so
 * they must go on using this object instead of searching again.
 */
const order = serviceOrdersOf(world).find(({ appointmentStatus, userId }) => userId === '1' && appointmentStatus === '1')!

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('the payment page needs only the order\'s number, and lets the user pay until the server says that the time is over', async () => {
  // Leaves 1.5 seconds, enough to open the page and short enough to run out while it is open.
  order.payBefore = Date.now() + 1500
  await openApp(`/pagesOrder/pay/pay?orderId=${order.id}`)
  await dialogs().findByText('支付时间不足,已取消')
  expect(order.appointmentStatus).toBe('0')
  await awaitPage('pages/home/home')

  // Revives the order that the first half has just seen cancelled. The state, the payment state
  // and the deadline all have to be set again.
  Object.assign(order, { appointmentStatus: '1', payStatus: '1', payBefore: Date.now() + 60000 })
  providerOf(world).usesWebPage = true
  await openApp(`/pagesOrder/pay/pay?orderId=${order.id}`)
  await tap('支付宝快捷支付')
  await tap('立即支付')
  await awaitPage('pagesSub/pay/paymentWebview')
  // The server's deadline moves by an hour together with the clock. The page loaded the old
  // deadline, which now lies almost an hour back, while the server still grants the rest of the
  // minute.
  order.payBefore += 3600000
  // Only `Date` is faked. Timers stay real, so `wait(1100)` really lets more than a second pass.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3600000 })
  await wait(1100)
  await back()
  await page().findByText('暂未查到支付结果：已支付的请稍候，未支付的可重新支付')
  await tap('立即支付')
  await awaitPage('pagesSub/pay/paymentWebview')
  vi.useRealTimers()
  // The last key belongs to the newest trade, the one that the second tap on 立即支付 started.
  endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
  await awaitPage('pagesSub/pay/paymentResult')
  expect(pageStack.at(-1)!.query).toMatchObject({ status: 'success', payChannel: 'ALIPAY' })
})

test('if another phone has cancelled or paid the order meanwhile, the page shows this', async () => {
  // Books a separate order for each case with the contact, address and time of the shared one, so
  // that `change` leaves `order` as it is.
  const open = async (change: object) => {
    const { contactPerson, contactPhone, address, appointmentDate, appointmentTime } = order
    const other = bookOrder(world, '1', order.specificationId!, { contactPerson, contactPhone, address, appointmentDate, appointmentTime })
    await openApp(`/pagesOrder/pay/pay?orderId=${other.id}`)
    await tap('支付宝快捷支付')
    // The change happens inside the payment request. The page has therefore loaded a payable order
    // and learns of the new state only through the refusal.
    sandbox.get('/app/biz/benefit/userOrder/pay', () => {
      Object.assign(other, change)
      throw new Refusal('订单状态已变化')
    })
    await tap('立即支付')
  }
  // A cancelled order keeps the user on the page with a disabled button, while the paid one below
  // leads on to the result page.
  await open({ appointmentStatus: '0', payStatus: '2' })
  await dialogs().findByText('订单已取消')
  await page().findByText('已取消')
  expect(page().getByRole('button', { name: '立即支付' })).toHaveProperty('disabled', true)
  await open({ appointmentStatus: '2', payStatus: '3' })
  await awaitPage('pagesSub/pay/paymentResult')
  await page().findByText('支付成功')
})

test('the address of a visit can be saved only with a place on the map', async () => {
  await openApp('/pagesOrder/pay/addAddress')
  await type('请输入收货人姓名', '李想')
  await type('请输入联系电话', '13912345678')
  await type('请输入详细地址', '8幢201室')
  await tap('保存')
  await page().findByText('请选择位置')

  // The stub answers at once with a name and coordinates but no address, so 西兴街道 has to come from
  // looking up the coordinates.
  phoneMap.replace({
    choosePlace: async () => ({ name: '金桂花园', address: '', longitude: 120.2241, latitude: 30.2019 }), openPlace: async () => {},
  })
  page().getByPlaceholderText('请选择位置').click()
  await page().findByDisplayValue('西兴街道')
  await tap('保存')
  await dialogs().findByText('地址保存成功')
  // The place's name becomes the address, and the typed detail becomes the door number.
  expect((await listUserAddressManage()).find(({ address }) => address === '金桂花园')).toMatchObject({
    doorNumber: '8幢201室', areaCode: '330108', streetName: '西兴街道', addressLongitude: 120.2241,
  })

  await openApp('/pagesOrder/pay/addAddress')
  page().getByPlaceholderText('请选择位置').click()
  await page().findByDisplayValue('西兴街道')
  // The detail starts with the old place's name. Choosing 翠湖新邨 must replace just that part: 金桂花园3幢
  // becomes 翠湖新邨3幢.
  await type('请输入详细地址', '金桂花园3幢')
  phoneMap.replace({
    choosePlace: async () => ({ name: '翠湖新邨', address: '', longitude: 120.1312, latitude: 30.29 }), openPlace: async () => {},
  })
  // Each retry clicks again before it looks, so a click that has no effect yet doesn't fail the
  // test.
  await waitFor(() => {
    page().getByPlaceholderText('请选择位置').click()
    page().getByDisplayValue('翠湖新邨3幢')
  })
  // The following tests need the app's own map dialog, which the stub would bypass.
  phoneMap.replace(undefined)
})

test('without the map\'s search and before the phone\'s position, the user finds an address, and sees that a slow server is saving it', async () => {
  for (const search of ['/geocode/regeo', '/place/around']) loseAnswers(search, Infinity)
  // Keeps the `resolve` of the pending position, so the test decides when the phone is found. It
  // is set only once the app calls `locate`.
  let findPhone!: (found: Position) => void
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: () => new Promise(resolve => (findPhone = resolve)) })
  onTestFinished(() => position.replace(undefined))
  await openApp('/pagesOrder/pay/addAddress')
  await type('请输入收货人姓名', '李想')
  await type('请输入联系电话', '13912345678')
  page().getByPlaceholderText('请选择位置').click()
  const map = within(await dialogs().findByLabelText('选择位置'))
  const search = (keyword: string) => fireEvent.input(map.getByPlaceholderText('搜索地点'), { target: { value: keyword } })
  search('没有这个地方')
  await waitFor(() => expect(map.getByText('未找到相关地点').parentElement!.querySelector('.empty-sign svg')).toBeTruthy())
  search('金桂花园')
  await tap('金桂花园', () => map)
  // The position arrives after the user has picked a place. The field must still show 金桂花园 below,
  // not the place where the phone is.
  findPhone({ longitude: 120.2058, latitude: 30.2108 })
  await waitFor(() => expect(document.querySelector('.map-phone')).toBeTruthy())
  // Holds the answer back until `letThrough()`. Otherwise the disabled button with its loading
  // sign could be gone before the check sees it.
  const letThrough = delayAnswers('/getAddressByLocation')
  await tap('确定', () => map)
  await page().findByDisplayValue('金桂花园')
  await tap('保存')
  await waitFor(() => expect(document.querySelector('.page.top .van-nav-bar button:disabled .van-loading')).toBeTruthy())
  letThrough()
  await dialogs().findByText('地址保存成功')
  // No detail was typed, so the place's name serves as the door number, and the address comes from
  // the coordinates.
  expect(await listUserAddressManage()).toContainEqual(expect.objectContaining({
    address: expect.stringMatching(/^浙江省杭州市滨江区春澜路/), doorNumber: '金桂花园', streetName: '西兴街道',
  }))
})

test('if no place loads, the app blames the missing permission only after the user has refused it', async () => {
  for (const path of ['/geocode/regeo', '/getAddressByLocation']) loseAnswers(path, Infinity)
  for (const text of ['地图暂时无法使用，请稍后重试', '无法获取位置信息，请检查定位权限']) {
    await openApp('/pagesOrder/pay/addAddress')
    page().getByPlaceholderText('请选择位置').click()
    const map = within(await dialogs().findByLabelText('选择位置'))
    await map.findByText('重新加载')
    await tap('取消', () => map)
    await dialogs().findByText(text)
    await tap('确定', dialogs)
    // Recorded at the end of the first round, so that the second round opens the page with a
    // refusal on record and gets the other message.
    noteUserAnswer('permission', false)
  }
})

test('after a payment, the user can open the order of the visit and the order of the prepaid card', async () => {
  Object.assign(order, { appointmentStatus: '2', payStatus: '1' })
  await openApp(`/pagesOrder/pay/result?orderId=${order.id}&cardId=885`)
  await page().findByText('支付成功')
  // The order of the two matters: the visit's entry comes first, the card's second. Only the
  // second is followed.
  const [visit, card] = await page().findAllByText('查看订单')
  expect(visit).toBeDefined()
  fireEvent.click(card)
  await awaitPage('pagesOrder/cardOrder/orderDetail')
})
