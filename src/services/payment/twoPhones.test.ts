/*
 * Opens an order in the app, lets the cashier show it, then changes the same order in the
 * sandbox's world, as another phone would. The payment that follows therefore meets an order that
 * is no longer as the cashier knew it, and the tests check which message shows and which page the
 * user returns to. The tests share one signed-in app and take their records straight from `world`,
 * so a record changed there is what the sandbox answers with next.
 */
import { waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test } from 'vitest'
import { formatMonthRange } from '@/features/fees/feeTexts'
import { lifecycle } from '@/platform/lifecycle'
import { topPage } from '@/platform/pages'
import { wechat, type Wechat } from '@/platform/wechat'
import { childcareEnrollmentsOf } from '~/sandbox/features/childcare/childcare'
import { allBillsOf, beginOrder, feePaymentsOf, payOrder } from '~/sandbox/features/fees/propertyFees'
import { addCard } from '~/sandbox/features/serviceOrders/cardOrders'
import { bookOrder } from '~/sandbox/features/serviceOrders/serviceOrders'
import { rentBookingsOf } from '~/sandbox/features/venues/venueRent'
import { venueReservationsOf } from '~/sandbox/features/venues/venueReservations'
import { washCarOrdersOf } from '~/sandbox/features/washCar/washCarOrders'
import { endTrade, tradesOf } from '~/sandbox/ground/payments'
import { confirmPayment, dialogs, openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const { world } = sandbox
const day = dayjs().add(2, 'day').format('YYYY-MM-DD')
/**
 * The limit is set once, when the file loads: 900000 ms, so 15 minutes for the tests that use it.
 */
const unpaid = { payBefore: Date.now() + 900000, payStatus: '1' }

const service = () => bookOrder(world, '1', '10061', {
  contactPerson: '王晓梅', contactPhone: '13800000001', address: '江畔云庭1幢101室', appointmentDate: day, appointmentTime: `${day} 13:00-14:00`,
})
const card = () => addCard(world, '1', '6', { ...unpaid, orderMoney: 398 })
/**
 * Finds by status, so it gives the same record twice only while that status is still '1'. The
 * table calls it twice before the change for this reason.
 */
const venue = () => venueReservationsOf(world).find(({ status }) => status === '1')!
/**
 * Changes the booking in place. Its status is then '0', so a second call would no longer find it.
 */
const rented = () => Object.assign(rentBookingsOf(world).find(({ userId, status }) => userId === '1' && status === '1')!, {
  ...unpaid, status: '0',
})
function enrollment() {
  const [known] = childcareEnrollmentsOf(world)
  childcareEnrollmentsOf(world).unshift({
    ...known, enrollNo: 'TY1', packageName: '全日托月卡', packagePrice: 2680, status: '01', payStatus: '1',
    createTime: '2026-05-02 09:30:00',
  })
  // Read back from the list, so that a later change reaches the record that the sandbox holds.
  return childcareEnrollmentsOf(world)[0]
}

/**
 * Compares the path without the query: `/pagesOrder/orderDetail?orderId=5` counts as
 * `/pagesOrder/orderDetail`. It can't tell two orders on the same page apart.
 */
const shows = (address: string) => waitFor(() => expect(`/${topPage()!.path}`).toBe(address.split('?')[0]))
async function openCashier(name: string) {
  await waitFor(() => expect(page().getByRole('button', { name })).toHaveProperty('disabled', false))
  await tap(name)
  await shows('/pagesSub/pay/paymentAllinpayCashier')
}

/**
 * `begin` runs inside the test, because the address may need the id of a record made there.
 * `shown` is what the page says afterwards; the rented venue's list is filtered by status 0, so it
 * ends up empty.
 */
const cases: [name: string, begin: () => [order: object, address: string], change: object, shown: RegExp][] = [
  ['a visit', () => {
    const order = service()
    return [order, `/pagesOrder/orderDetail?orderId=${order.id}`]
  }, { appointmentStatus: '0', payStatus: '2' }, /已取消/],
  ['a prepaid card', () => {
    const order = card()
    return [order, `/pagesOrder/cardOrder/orderDetail?orderId=${order.id}`]
  }, { payStatus: '2' }, /已取消/],
  ['a court', () => [venue(), `/pagesProperty/venueRent/reservationResult?orderId=${venue().id}`], { status: '4' }, /^预约已取消$/],
  ['a rented venue', () => [rented(), '/pagesProperty/venueRent/apply-list?status=0'], { status: '4' }, /暂无订单/],
  ['child care', () => [enrollment(), '/pagesChildcare/pages/my-records?tab=enrollment'], { status: '04' }, /已取消/],
]

beforeAll(async () => {
  await openApp()
  await signIn()
})

test.each(cases)('%s is cancelled on another phone: the cashier says so once and leads back', async (_name, begin, change, shown) => {
  const [order, address] = begin()
  await openApp(address)
  await openCashier('去支付')
  // Must come after the cashier has opened and before the payment, or the cashier would never hold
  // an outdated order.
  Object.assign(order, change)
  await confirmPayment()
  await shows(address)
  expect((await dialogs().findAllByText(/已取消/)).length).toBe(1)
  await page().findAllByText(shown)
  expect(page().queryByText('去支付')).toBeNull()
  // No trade may have begun for the cancelled order. This counts the trades of the whole world.
  expect(tradesOf(world).size).toBe(0)
})

test('if an order is cancelled while the payment app is open, the user reads this when they come back', async () => {
  const order = service()
  const address = `/pagesOrder/orderDetail?orderId=${order.id}`
  // Here the order can still be paid when the user confirms. It changes between `hide` and `show`,
  // while the app is in the background.
  wechat.replace({
    installed: async () => true,
    launchMiniProgram: async () => {
      lifecycle.emit('hide')
      Object.assign(order, { appointmentStatus: '0', payStatus: '2' })
      lifecycle.emit('show')
    },
  } as unknown as Wechat)
  await openApp(address)
  await openCashier('去支付')
  await confirmPayment()
  await shows(address)
  await dialogs().findByText('订单已取消')
  await page().findByText('已取消')
})

test('after a car wash was cancelled, the user can order a new one', async () => {
  const address = '/pagesSub/washCar/detail?machineno=200001'
  await openApp(address)
  await openCashier('选择支付方式')
  const [order] = washCarOrdersOf(world)
  order.payStatus = '9'
  await confirmPayment()
  await shows(address)
  await dialogs().findByText('订单已取消')
  await openCashier('选择支付方式')
  // The first order is now another object, so the cancelled one wasn't used again.
  expect(washCarOrdersOf(world)[0]).not.toBe(order)
})

test('if another phone pays some of the fees first, the user sees what is left, and isn\'t told that they have paid', async () => {
  // Filtered once, so the positions stay valid after payments. It needs at least two bills: of
  // three, the other phone pays the first, the page then shows the months of the second to the
  // third, and those two are paid next.
  const bills = allBillsOf(world).get('91')!.filter(({ payStatus }) => payStatus === 0)
  function payElsewhere(some: typeof bills) {
    payOrder(world, beginOrder(world, '1', some, 100), some, { channelCode: 'ALIPAY' }, '')
    // The last key belongs to the trade that has just begun.
    endTrade(world, [...tradesOf(world).keys()].at(-1)!, true)
  }
  await openApp('/pagesSub/pfp/pay?houseId=91')
  await openCashier('立即缴费')
  payElsewhere(bills.slice(0, 1))
  await confirmPayment()
  await shows('/pagesSub/pfp/pay')
  await dialogs().findByText(/账单已缴清/)
  await page().findByText(formatMonthRange(bills[1].billMonth, bills.at(-1)!.billMonth))

  await openCashier('立即缴费')
  payElsewhere(bills.slice(1))
  await confirmPayment()
  await shows('/pagesSub/pfp/pay')
  await page().findByText('暂无可结算账单')
  // Both payments come from `payElsewhere`, so the two confirmations in the app have added none.
  expect(feePaymentsOf(world)).toHaveLength(2)
})
