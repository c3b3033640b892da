/*
 * Plays bookings through the app against a sandbox server, from the choice of a service to the
 * result of the payment. Most tests start with book, which opens the form and picks a time, then
 * use payButton to check the price and tap the button. They change the sandbox's orders, slots and
 * payments directly to stand for the server, the clock or another phone, and then check how many
 * orders exist and what the user reads. The last two tests call the address and price functions
 * without the app.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test, vi } from 'vitest'
import { addUserAddressManage, delUserAddressManage, listUserAddressManage, type UserAddress } from '@/api/address'
import { back, pageStack, pressBack, push, reopenPages, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { queryPaymentsNow } from '@/services/payment/queryPayments'
import { beginPayment, recordEvidence } from '@/services/payment/ledger'
import { formatTime } from '@/utils/timeText'
import { bookedVisitCountsOf } from '~/sandbox/features/catalogue/catalogue'
import { bookOrder, serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { couponsOf } from '~/sandbox/ground/coupons'
import { tradesOf } from '~/sandbox/ground/payments'
import { catalogueOf } from '~/sandbox/ground/services'
import { Refusal } from '~/sandbox/http'
import { confirmPayment, dialogs, topPath, openApp, page, awaitPage, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, refusalPattern, rewriteAnswers, sandbox } from '~/test/sandbox'
import { payInWechat } from '~/test/wechat'
import { amountOf, findEarlierAddress } from './ServiceBooking/booking'

const { world } = sandbox
/**
 * These are the sandbox's live collections: new orders appear in them, and a test that edits an
 * entry changes what the server answers.
 */
const [coupons, serviceOrders, visits] = [couponsOf(world), serviceOrdersOf(world), bookedVisitCountsOf(world)]
const service = catalogueOf(world).services.find(({ title }) => title === '日常保洁')!
/**
 * This has to match the default day name in pickTime, which means the day after tomorrow.
 */
const day = dayjs().add(2, 'day').format('YYYY-MM-DD')
const cashier = 'pagesSub/pay/paymentAllinpayCashier'
/**
 * Counts the orders made since the last call of book, so orders from earlier tests don't matter. A
 * test that only calls open must not rely on it.
 */
const countNewOrders = () => serviceOrders.length - before
let before = 0

/**
 * Starts on the service's detail page, so that the form gets its parameter from the app and not
 * from the test.
 */
async function open() {
  const menuName = encodeURIComponent('日常保洁')
  await openApp(`/pagesSub/service/service-list/detail?id=${service.id}&menuName=${menuName}&menuId=${service.menuId}`)
  fireEvent.click(await page().findByRole('radio', { name: '3小时' }))
  fireEvent.click(page().getByRole('button', { name: /预约|购买|下单/ }))
  await awaitPage('pagesOrder/pay/index')
}
async function book() {
  before = serviceOrders.length
  await open()
  await pickTime('13:00-14:00')
}
/**
 * The first tap finds the field both while it is empty and when it shows a chosen time, so a test
 * can call this again to change the hour.
 */
async function pickTime(slot: string, dayName = '后天') {
  await tap(/请选择上门时间|\d\d:00-\d\d:00$/)
  await tap(dayName)
  await tap(slot)
  await tap('确定')
  await page().findByRole('button', { name: /^去支付/ })
  // The hours in a closing sheet could still match the next query by text, so the sheet must be
  // out of the document first.
  await isSheetGone()
}
const isSheetGone = () => waitFor(() => expect(document.querySelector('.appointment-time')).toBeNull())
/**
 * Finding the button is itself the check of the price: the query fails if no button with this
 * amount appears.
 */
const payButton = (amount: string) => page().findByRole('button', { name: `去支付 ¥${amount}` })
async function confirm(amount: string) {
  await awaitPage(cashier)
  const button = page().getByRole('button', { name: `确认支付 ¥${amount}` })
  // A click on a disabled button does nothing, so the test must wait until the cashier is ready.
  await waitFor(() => expect(button).toHaveProperty('disabled', false))
  fireEvent.click(button)
}
async function leaveCashier() {
  await awaitPage(cashier)
  await back()
  // The message shows that the app has noticed the return, so the next step doesn't run ahead of
  // it.
  await dialogs().findByText('已取消支付')
}

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user books a service, pays with a coupon, and sees the order in the list; two taps on "pay" make only one order', async () => {
  await book()
  await tap('不使用优惠券')
  await tap('家政保洁满减券')
  // The coupon takes 20 yuan off the 128 for three hours.
  const button = await payButton('108.00')
  fireEvent.click(button)
  // Nothing is awaited between the clicks, so the second comes while the first is still being
  // handled.
  fireEvent.click(button)
  await confirm('108.00')
  await awaitPage('pagesSub/pay/paymentResult')
  expect(countNewOrders()).toBe(1)
  // The sandbox puts the newest order first. A slot's id is the service's id followed by the hour
  // at which the visit starts.
  expect(serviceOrders[0]).toMatchObject({
    appointmentStatus: '2', realMoney: 108, appointmentTime: `${day} 13:00-14:00`, slotConfigId: `${service.id}13`,
  })

  await openApp('/pages/car/order?types=2')
  await page().findByText(formatTime(`${day} 13:00-14:00`))
})

test('the button asks for the missing time; an hour that the user marked but didn\'t confirm is still marked the next time', async () => {
  await open()
  const ask = () => page().findByRole('button', { name: '选择上门时间' }).then(fireEvent.click)
  await ask()
  await tap('后天')
  await tap('15:00-16:00')
  // Going back closes the sheet without a confirmation, so the form has no time yet but the sheet
  // should remember the mark.
  pressBack()
  await isSheetGone()
  await ask()
  await waitFor(() => expect(page().getByText('15:00-16:00').getAttribute('aria-pressed')).toBe('true'))
})

test('a second try pays the same order; if the user chooses another time, a new order with the same coupon replaces it', async () => {
  const nineTenths = coupons.find(({ id }) => id === '502')!
  await book()
  await tap('不使用优惠券')
  await tap('全场服务九折券')
  // Nine tenths of 128 is 115.20, which leaves the discount of 12.80 that is tapped below.
  fireEvent.click(await payButton('115.20'))
  await leaveCashier()
  fireEvent.click(await payButton('115.20'))
  await leaveCashier()
  expect(countNewOrders()).toBe(1)

  // Three visits fill the hour. Its button must stay enabled all the same, because the user's own
  // unpaid order is for this hour.
  visits.set(`${day} ${service.id}13`, 3)
  // The coupon is held by the unpaid order, but the user must still be able to open the list and
  // choose it again.
  await tap('-¥12.80')
  await tap('全场服务九折券')
  await tap(`${day} 13:00-14:00`)
  await waitFor(() => expect(page().getByRole('button', { name: '13:00-14:00' })).toHaveProperty('disabled', false))
  // Closing the sheet by its icon keeps the former hour, so the order changes only through the
  // next pickTime.
  fireEvent.click(page().getByText('选择服务时间').closest('.van-popup')!.querySelector('.van-popup__close-icon')!)
  await isSheetGone()

  await pickTime('14:00-15:00')
  fireEvent.click(await payButton('115.20'))
  await awaitPage(cashier)
  expect(countNewOrders()).toBe(2)
  const [latest, former] = serviceOrders
  expect(latest).toMatchObject({ appointmentStatus: '1', userCouponId: '502', appointmentTime: `${day} 14:00-15:00` })
  expect(former.appointmentStatus).toBe('0')
  // The former order gave the coupon back and the new one took it, so it is still in use.
  expect(nineTenths.used).toBe(true)
  await back()
  await page().findByRole('button', { name: /^去支付/ })

  await push('/pagesSub/healthdiet/healthdiet')
  // The time to pay runs out while another page covers the form, so the form can notice it only on
  // the return.
  latest.payBefore = Date.now()
  await back()
  await dialogs().findByText('订单已超时，请重新下单')
  await waitFor(() => expect(nineTenths.used).toBe(false))
  expect(latest.appointmentStatus).toBe('0')
})

test('a user who may have paid makes no second order, even if the time to pay is over or they choose another hour', async () => {
  await book()
  fireEvent.click(await payButton('128.00'))
  await leaveCashier()
  await awaitPage('pagesOrder/pay/index')
  const [order] = serviceOrders
  const { id: number, specificationId, appointmentTime } = order
  // The ledger files a payment under this text. It must have the same option and time as the
  // booking, or the form wouldn't connect the payment with it.
  const thing = `service-order:${specificationId}:${appointmentTime}:`
  // The evidence says that a payment was being opened, so the app can't rule out that the user has
  // paid.
  recordEvidence(beginPayment({ thing, amount: 128, way: 'app', number, visit: topPage()!.visit }), 'opening', { number })
  // The trade is paid, but onPaid does nothing and the order stays as it was. The two disagree, so
  // the result remains open for as long as the test needs.
  const payable = { orderNo: number, userId: '1', subject: '保洁', amount: 128, isPaid: () => false, onPaid: () => {} }
  tradesOf(world).set('late', { payable, channelCode: 'WECHAT', status: 'paid' })

  await push('/pagesSub/healthdiet/healthdiet')
  order.payBefore = Date.now()
  await back()
  await dialogs().findByText('支付时间已过，正在查询支付结果')
  await page().findByText(/已支付的请稍候/)
  fireEvent.click(await payButton('128.00'))
  await dialogs().findByText('正在查询上一笔 ¥128.00 的支付结果，请稍候')
  // Another hour would normally lead to a new order, but not while the first payment is undecided.
  await pickTime('15:00-16:00')
  fireEvent.click(await payButton('128.00'))
  await dialogs().findByText('正在查询上一笔 ¥128.00 的支付结果，请稍候')
  expect([countNewOrders(), order.appointmentStatus]).toEqual([1, '1'])

  tradesOf(world).delete('late')
  // Now the order itself shows the payment. The form already has another hour, so the user gets a
  // message and no second order follows.
  Object.assign(order, { appointmentStatus: '2', payStatus: '3' })
  await dialogs().findByText('上一笔 ¥128.00 已支付成功')
  await tap('知道了', dialogs)
  expect(countNewOrders()).toBe(1)
})

test('if a user hasn\'t paid the first order, they can use its coupon and its hour for another one', async () => {
  const tenOff = coupons.find(({ couponName }) => couponName === '家政保洁满减券')!
  // Frees the coupon, so that this test doesn't depend on what happened to it before.
  tenOff.used = false
  // This payment belongs to another option, and the server refuses to tell its result. It must not
  // hold up the booking below.
  const other = beginPayment({ thing: 'service-order:10099:明天:', amount: 5, way: 'app', number: 'other' })
  recordEvidence(other, 'opening', { number: 'other' })
  sandbox.get('/app/biz/benefit/userOrder/other', () => {
    throw new Refusal('系统异常')
  })
  await book()
  await tap('不使用优惠券')
  await tap('家政保洁满减券')
  fireEvent.click(await payButton('108.00'))
  await leaveCashier()
  const [first] = serviceOrders
  const thing = `service-order:${first.specificationId}:${first.appointmentTime}:`
  // The first order has the same evidence of an opened payment, but no trade exists for it, so a
  // query can find that it is unpaid.
  const begun = beginPayment({ thing, amount: 108, way: 'app', number: first.id, visit: topPage()!.visit })
  recordEvidence(begun, 'opening', { number: first.id })
  // The remark is one of the fields by which orders are compared, so the form now needs a new
  // order although hour and coupon are the same.
  await type('您可以补充描述需求', '门口有狗')
  await page().findByText(/未支付的可重新支付/)
  fireEvent.click(await payButton('108.00'))
  await awaitPage(cashier)
  expect(countNewOrders()).toBe(2)
  expect(serviceOrders[0]).toMatchObject({ appointmentStatus: '1', userCouponId: tenOff.id, remark: '门口有狗' })
  // The first order had to be cancelled, since it held the coupon that the second one uses.
  expect(first.appointmentStatus).toBe('0')

  await leaveCashier()
  const { id: number, specificationId, appointmentTime } = serviceOrders[0]
  // The second order gets an opened payment too, so the replacement is tested once more with
  // another duration and day.
  const tried = beginPayment({ thing: `service-order:${specificationId}:${appointmentTime}:`, amount: 108, way: 'app', number })
  recordEvidence(tried, 'opening', { number })
  await back()
  fireEvent.click(await page().findByRole('radio', { name: '2小时' }))
  fireEvent.click(page().getByRole('button', { name: /预约|购买|下单/ }))
  await awaitPage('pagesOrder/pay/index')
  await pickTime('14:00-15:00', '明天')
  fireEvent.click(await payButton('88.00'))
  await leaveCashier()
  expect(serviceOrders.slice(0, 2).map(({ appointmentStatus }) => appointmentStatus)).toEqual(['1', '0'])
  // Settles the other payment, so that the ledger doesn't keep an open one after this test.
  recordEvidence(other, 'closed')
})

test('the user\'s choices stay if they choose another duration, and are deleted after the payment', async () => {
  const nineTenths = coupons.find(({ id }) => id === '502')!
  nineTenths.used = false
  await book()
  // Any address but the default one will do, because the form would choose the default again if it
  // forgot the user's choice.
  const other = (await listUserAddressManage()).find(({ isDefault }) => isDefault !== '1')!
  await tap(/江畔云庭 西兴街道/)
  await tap(new RegExp(other.contactPerson!))
  await type('您可以补充描述需求', '门口有狗')
  await tap('不使用优惠券')
  await tap('全场服务九折券')
  fireEvent.click(await payButton('115.20'))
  await leaveCashier()
  await back()

  const reserve = async (duration: string) => {
    fireEvent.click(await page().findByRole('radio', { name: duration }))
    fireEvent.click(page().getByRole('button', { name: /预约|购买|下单/ }))
    await awaitPage('pagesOrder/pay/index')
  }
  await reserve('4小时')
  await payButton('151.20')
  // Gives the app time to cancel the first order if it did so as soon as the duration changed.
  await wait(500)
  expect(serviceOrders[0].appointmentStatus).toBe('1') // The user may only want to know the price.
  // Only this tap replaces the order: the coupon moves to the one for four hours, and the former
  // is cancelled.
  fireEvent.click(await payButton('151.20'))
  await confirm('151.20')
  await awaitPage('pagesSub/pay/paymentResult')
  expect(countNewOrders()).toBe(2)
  expect(serviceOrders[1].appointmentStatus).toBe('0')
  expect(serviceOrders[0]).toMatchObject({
    realMoney: 151.2, remark: '门口有狗', contactPerson: other.contactPerson, appointmentTime: `${day} 13:00-14:00`, userCouponId: '502',
  })

  await back()
  await reserve('4小时')
  // After the payment the form starts empty, with no hour, coupon or remark left from the last
  // booking.
  await page().findByRole('button', { name: '选择上门时间' })
  page().getByText('不使用优惠券')
  expect(page().queryByText('门口有狗')).toBeNull()
})

test('if the coupons load late, their sheet doesn\'t cover another one', async () => {
  await book()
  // Holds back the next answer with coupons until letThrough is called, so the user can open the
  // addresses in the meantime.
  const letThrough = delayAnswers('/userOrder/availableCoupons', 1)
  await tap('不使用优惠券')
  await tap(/江畔云庭 西兴街道/)
  await page().findByText('选择上门地址')
  letThrough()
  // An absence can't be awaited, so the test leaves the late answer enough time to open the sheet
  // wrongly.
  await wait(1000)
  expect(page().queryByText('选择优惠券')).toBeNull()
})

test('a coupon that the user chooses after a refused order stays, even if the check of the former coupon answers late', async () => {
  await book()
  await tap('不使用优惠券')
  await tap('新邻居见面礼')
  visits.set(`${day} ${service.id}13`, 3)
  // This must be set before the tap, because the refusal makes the app check the chosen coupon,
  // and that answer is the one to delay.
  const letThrough = delayAnswers('/userOrder/availableCoupons', 1)
  fireEvent.click(await payButton('123.00'))
  await dialogs().findByText(refusalPattern('该时段已约满，请重新选择上门时间'))
  // The check is still waiting while the user picks another coupon, so 128 less 20 is shown before
  // the old answer arrives.
  await tap('优惠券')
  await tap('家政保洁满减券')
  await payButton('108.00')
  letThrough()
  await wait(500)
  // The late answer concerns the 5 yuan coupon and must not undo the newer choice.
  await payButton('108.00')
})

test('if an earlier order is found to be paid while the app loads it, no second order is made', async () => {
  await book()
  const charge = service.charges!.find(({ chargesKey }) => chargesKey === '3小时')!
  const appointmentTime = `${day} 13:00-14:00`
  // The order is put straight into the sandbox, so this form hasn't made it and knows of it only
  // through the ledger and the server.
  const order = bookOrder(world, '1', charge.id, { appointmentTime, appointmentDate: day, address: '江畔云庭', contactPhone: '13800000001' })
  const thing = `service-order:${charge.id}:${appointmentTime}:`
  const begun = beginPayment({ thing, amount: 128, way: 'app', number: order.id, visit: topPage()!.visit })
  recordEvidence(begun, 'opening', { number: order.id })
  // Passes each answer on unchanged and only records that the app has asked for the order.
  const asked = vi.fn(order => order)
  const stopAsking = rewriteAnswers(`/userOrder/${order.id}`, asked)
  // Leaving and returning makes the form query the order. These queries have to end first, or the
  // delay below would catch one of them and not the one from the tap.
  await push('/pagesSub/healthdiet/healthdiet')
  await back()
  await waitFor(() => expect(asked).toHaveBeenCalled())
  stopAsking()
  await wait(500) // until the page has finished its own queries

  const letThrough = delayAnswers(`/userOrder/${order.id}`, 1)
  fireEvent.click(await payButton('128.00'))
  await wait(100)
  // The payment arrives while the tap still waits for the order, and the separate query finds it
  // first.
  Object.assign(order, { appointmentStatus: '2', payStatus: '3' })
  queryPaymentsNow()
  await awaitPage('pagesSub/pay/paymentResult')
  letThrough()
  // Leaves the delayed tap enough time to make a second order if it still went on.
  await wait(2000)
  expect(countNewOrders()).toBe(1)
})

test('if the order was paid on another phone, no second one is made, even if only `appointmentStatus` shows the payment', async () => {
  await book()
  fireEvent.click(await payButton('128.00'))
  await leaveCashier()
  // payStatus stays at its old value, so an app that looked at it alone would take the order for
  // unpaid.
  Object.assign(serviceOrders[0], { appointmentStatus: '2', payStatus: '1' })
  fireEvent.click(await payButton('128.00'))
  await awaitPage('pagesSub/pay/paymentResult')
  expect(countNewOrders()).toBe(1)
})

/** The user opens WeChat, and comes back without paying. */
async function tryInWechat() {
  // The call to WeChat ends without an error and without a payment, so the app can't tell whether
  // the user has paid.
  payInWechat.mockImplementationOnce(async () => {})
  await book()
  fireEvent.click(await payButton('128.00'))
  await awaitPage(cashier)
  await confirmPayment()
  await waitFor(() => expect(payInWechat).toHaveBeenCalled())
  await back()
  await awaitPage('pagesOrder/pay/index')
}
/**
 * Changes the newest order on the server only, so the app learns of it at its next query.
 */
const payElsewhere = () => Object.assign(serviceOrders[0], { appointmentStatus: '2', payStatus: '3', payWay: '2', channelCode: 'BALANCE' })

test('if another phone has paid from the balance what this one tried to pay in WeChat, the success page names the balance', async () => {
  await tryInWechat()
  payElsewhere()
  queryPaymentsNow()
  await awaitPage('pagesSub/pay/paymentResult')
  // The page must take the channel from the order, since the user's own attempt on this phone was
  // in WeChat.
  await page().findByText('余额支付')
})

test('if another phone pays the order after the user has opened the form again, they read so only once', async () => {
  await tryInWechat()
  // The form is closed and opened again, so the payment began on an earlier visit and is reported
  // in a dialog.
  await back()
  const asked = vi.fn(order => order)
  const stopAsking = rewriteAnswers(`/userOrder/${serviceOrders[0].id}`, asked)
  fireEvent.click(page().getByRole('button', { name: /预约|购买|下单/ }))
  // Waits for at least two queries by the new form, so that none of them is still to come when the
  // order is changed.
  await waitFor(() => expect(asked.mock.calls.length).toBeGreaterThan(1))
  stopAsking()
  await wait(500) // until the page has finished its own queries
  payElsewhere()
  queryPaymentsNow()
  await dialogs().findByText('上一笔 ¥128.00 已支付成功')
  await tap('知道了', dialogs)
  await push('/pagesSub/healthdiet/healthdiet')
  await back()
  await wait(1000)
  // The user has already read about the payment, so returning to the form must not lead them to
  // the result page.
  expect(topPath()).toBe('pagesOrder/pay/index')
})

test('if the order was paid and refunded on another phone, the app makes a new one', async () => {
  await book()
  fireEvent.click(await payButton('128.00'))
  await leaveCashier()
  // A refunded order can't be paid again, so unlike the paid one above it doesn't stop a new
  // order.
  Object.assign(serviceOrders[0], { appointmentStatus: '10', payStatus: '4' })
  fireEvent.click(await payButton('128.00'))
  await awaitPage(cashier)
  expect(countNewOrders()).toBe(2)
})

test('an order gets the address that the user has just edited; the cashier doesn\'t open if they have left the page', async () => {
  await book()
  await tap(/江畔云庭 西兴街道/)
  // Several addresses have the same button, so the right one is found by the text of the list item
  // around it.
  const isHome = (button: HTMLElement) => button.closest('li')!.textContent!.includes('3幢1单元1202室')
  fireEvent.click((await page().findAllByRole('button', { name: '编辑' })).find(isHome)!)
  await awaitPage('pagesSub/address/address-add')
  await type(/请输入楼栋/, '3幢1单元1202室左门')
  await tap('确定')
  await awaitPage('pagesOrder/pay/index')
  // The same address is shown in the list and on the form. The selector picks the list entry here,
  // and the query by role below finds the form's button.
  await page().findByText(/江畔云庭 西兴街道 3幢1单元1202室左门/, { selector: '.place' })
  fireEvent.click(document.querySelector('.page.top .door-address .van-popup__close-icon')!)
  await page().findByRole('button', { name: /江畔云庭 西兴街道 3幢1单元1202室左门/ })

  fireEvent.click(await payButton('128.00'))
  // The user leaves while the order is being made. The order still reaches the server, but the
  // cashier must not open over the page they went to.
  await back()
  await waitFor(() => expect(countNewOrders()).toBe(1))
  expect(serviceOrders[0].address).toContain('3幢1单元1202室左门')
  // Gives a late cashier time to open before the path is checked.
  await new Promise(resolve => setTimeout(resolve, 200))
  expect(topPath()).toBe('pagesSub/service/service-list/detail')

  fireEvent.click(page().getByRole('button', { name: /预约|购买|下单/ }))
  await awaitPage('pagesOrder/pay/index')
  await pickTime('13:00-14:00')
  fireEvent.click(await payButton('128.00'))
  await awaitPage(cashier)
  // The order from the interrupted attempt is equal to this one, so it is paid and no other is
  // made.
  expect(countNewOrders()).toBe(1)
  await leaveCashier()
})

test('an address that was deleted on another phone is removed from the booking', async () => {
  await book()
  const chosen = (await listUserAddressManage()).find(({ isDefault }) => isDefault === '1')!
  // Deletes the address by a direct request, past the app's own pages, as another phone would.
  await delUserAddressManage(chosen.id!)
  await wait(400) // until the list of addresses is updated
  await tap(/江畔云庭 西兴街道/)
  await page().findByText('王建平')
  fireEvent.click(document.querySelector('.page.top .door-address .van-popup__close-icon')!)
  await page().findByRole('button', { name: '请选择服务地址' })
  // Adds the address again for the same account. The undefined fields overwrite the old id and
  // user, so the server treats it as a new entry.
  await addUserAddressManage({ ...chosen, ...{ id: undefined, userId: undefined } })
})

test('if the chosen hour is full or the price has changed when the user pays, the app says so', async () => {
  await book()
  // The hour fills up after the user has chosen it, so only the server's refusal can tell them.
  visits.set(`${day} ${service.id}13`, 3)
  fireEvent.click(await payButton('128.00'))
  await dialogs().findByText(refusalPattern('该时段已约满，请重新选择上门时间'))
  expect(countNewOrders()).toBe(0)
  await tap(`${day} 13:00-14:00`)
  // The user has no unpaid order for this hour, so here the full hour is disabled, unlike in the
  // test of the second try.
  await waitFor(() => expect(page().getByRole('button', { name: '13:00-14:00' })).toHaveProperty('disabled', true))
  await tap('14:00-15:00')
  await tap('确定')
  await isSheetGone()
  await tap('不使用优惠券')
  await tap('新邻居见面礼')
  await payButton('123.00')

  const charge = service.charges!.find(({ chargesKey }) => chargesKey === '3小时')!
  // With the coupon of 5 yuan the amount rises from 123 to 138 - 5 = 133, and the app must ask
  // before it takes more.
  charge.chargesValue = '138'
  fireEvent.click(await payButton('123.00'))
  await dialogs().findByText('应付金额已由 ¥123.00 变为 ¥133.00，是否继续支付？')
  await tap('再想想', dialogs)
  // Declining also drops the coupon, so the form then shows the full new price of 138.
  await dialogs().findByText('服务金额已变化，请重新选择优惠券')
  await payButton('138.00')
  charge.chargesValue = '139'
  fireEvent.click(await payButton('138.00'))
  await tap('继续支付', dialogs)
  await confirm('139.00')
  await awaitPage('pagesSub/pay/paymentResult')
  // The filter finds the newest order with this status, wherever the unpaid ones stand in the
  // list.
  expect(serviceOrders.filter(({ appointmentStatus }) => appointmentStatus === '2')[0]).toMatchObject({ realMoney: 139 })
})

test('a price may contain a currency sign and commas; a service without a price can\'t be paid in the app', async () => {
  const charge = service.charges!.find(({ chargesKey }) => chargesKey === '3小时')!
  // The form must read 1128 from this text, without the signs, the comma and the unit.
  charge.chargesValue = '￥1,128元'
  await book()
  await payButton('1128.00')
  page().getByText('¥1128')

  charge.chargesValue = '面议'
  await openApp('/pages/car/order')
  // Opens the form directly with its parameter, because the price holds no number and the user can
  // only contact the service.
  await push('/pagesOrder/pay/index', { info: JSON.stringify({ ...charge, serviceId: service.id, title: service.title }) })
  await tap('联系客服')
  page().getByText('面议')
  expect(page().queryByText(/去支付|¥/)).toBeNull()
})

test('an earlier order can be booked again with its address, unless its service no longer exists', async () => {
  const { id, specificationId } = serviceOrders.find(({ serviceName }) => serviceName === '半天陪诊')!
  // The type makes readBooking load the earlier order. The empty serviceId shows that the form
  // takes the service from that order.
  const again = () => push('/pagesOrder/pay/index', { info: JSON.stringify({ ids: id, type: true, serviceId: '', specificationId }) })
  await openApp('/pages/car/order')
  await again()
  await page().findByText(/江畔云庭 西兴街道 3幢1单元1202室/)
  await page().findByText('¥198')
  await back()
  // The first request for the option gets no answer, so the form offers to load again, and the
  // second try succeeds.
  loseAnswers('/userOrder/getSpecificationById', 1)
  await again()
  await tap('重新加载')
  await page().findByText('¥198')
  await back()
  // The handler reads this variable at each request, so the test can change the refusal later
  // without a new handler.
  let reason = '系统繁忙'
  sandbox.get('/app/biz/benefit/userOrder/getSpecificationById', () => {
    throw new Refusal(reason)
  })
  await again()
  await page().findByText('重新加载')
  await back()
  // This reason means that the option is gone. Loading again would be useless, so the user reads
  // the message and returns to the list.
  reason = '该服务已下架，请选择其他服务'
  await again()
  await dialogs().findByText('该服务已下架，请选择其他服务')
  await awaitPage('pages/car/order')
})

test('after a lost answer, or a restart of the app, no second order is made', async () => {
  sandbox.post('/app/biz/benefit/userOrder', ({ user, body }) => {
    // Each request also books an order for another user, which becomes the newest. An app that
    // took the newest order without checking its user would pay the wrong one.
    for (const userId of [user.userId, '2']) bookOrder(world, userId, body.specificationId, body)
  })
  // The server makes the order but its answer is lost, so the app has to find the order in the
  // user's list.
  loseAnswers('/userOrder', 1)
  await book()
  fireEvent.click(await payButton('128.00'))
  await tap('是的', dialogs)
  await leaveCashier()
  fireEvent.click(await payButton('128.00'))
  await leaveCashier()

  const pages = [...pageStack]
  // Keeps a copy of the storage across openApp and puts it back before the pages reopen, as after
  // a restart on the same phone.
  const startAnew = async () => {
    const kept = { ...localStorage }
    await openApp()
    Object.assign(localStorage, kept)
    await reopenPages(pages)
  }
  await startAnew()
  await page().findByRole('button', { name: `${day} 13:00-14:00` })
  fireEvent.click(await payButton('128.00'))
  await awaitPage(cashier)
  // Two orders exist, one for each user, so the app has made no further request after the lost
  // answer or the restart.
  expect(serviceOrders.slice(0, countNewOrders()).map(({ userId, appointmentStatus }) => [userId, appointmentStatus])).toEqual([
    ['2', '1'], ['1', '1'],
  ])

  await leaveCashier()
  // The entry at index 1 is the user's own order. It is paid while the app is closed, so the
  // reopened form goes straight to the result.
  Object.assign(serviceOrders[1], { appointmentStatus: '2', payStatus: '3' })
  await startAnew()
  await awaitPage('pagesSub/pay/paymentResult')
  expect(countNewOrders()).toBe(2)
})

test('if the server has deleted an order, the user can still book other visits', async () => {
  // The ledger holds an open payment for an order that the server doesn't know, which must not
  // block other visits.
  recordEvidence(beginPayment({ thing: 'service-order:1:', amount: 5, way: 'app', number: 'gone' }), 'opening', { number: 'gone' })
  // Both attempts below lose their answer, so each time the app has to look for its order on the
  // server.
  loseAnswers('/userOrder', 2)
  await book()
  const pay = async () => {
    fireEvent.click(await page().findByRole('button', { name: /^去支付/ }))
    await tap('是的', dialogs)
  }
  await pay()
  await leaveCashier()
  // Removes the new orders from the live list, so the second attempt can't find the one that the
  // app remembers.
  serviceOrders.splice(0, countNewOrders())
  await pay()
  await leaveCashier()
})

test('the address of an earlier order is found by phone and text, or else by its position, or else by its text alone', () => {
  // By default an entry differs from the order in phone and position, so each case below changes
  // just what its rule needs.
  const entry = (id: string, more: Partial<UserAddress>) =>
    ({ id, address: '望江路1号', contactPhone: '1', addressLatitude: '30.1', addressLongitude: '120.1', ...more }) as UserAddress
  const order = { id: '1', address: ' 望江路1号 3幢 ', contactPhone: '2', addressLatitude: 30.2, addressLongitude: '120.2' }
  const near = entry('near', { addressLatitude: 30.2, addressLongitude: 120.2, address: '别处' })
  const same = entry('same', { doorNumber: '3幢' })
  const own = entry('own', { contactPhone: '2' })
  const found = (...book: UserAddress[]) => findEarlierAddress(book, order)?.id
  // The better match stands last in the first two cases, which shows that the rules count for more
  // than the order of the list. An entry with only the street matches no rule, because the order's
  // address also has the door.
  expect([
    found(same, near, own), found(same, near), found(entry('x', {}), same), found(entry('x', {})),
  ]).toEqual(['own', 'near', 'same', undefined])
  // Both entries match by phone and street, so the full text with the door decides.
  const neighbours = ['1幢', '3幢'].map(doorNumber => entry(doorNumber, { doorNumber, contactPhone: '2' }))
  expect(found(...neighbours)).toBe('3幢')
})

test('amounts are exact to the cent, and at least 0.01 yuan', () => {
  // 128 less 12.85 is 12800 - 1285 = 11515 cents. The last three cases would come to zero or less,
  // so they give one cent, even without a price.
  expect([['0.3', 0.1], ['128', 12.85], ['20', 20], ['5', 20], [undefined, 0]].map(([chargesValue, discountAmount]) =>
    amountOf({ chargesValue: chargesValue as string }, { id: '1', discountAmount: discountAmount as number })))
    .toEqual([0.2, 115.15, 0.01, 0.01, 0.01])
})
