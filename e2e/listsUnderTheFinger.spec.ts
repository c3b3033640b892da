/*
 * Changes a list in the sandbox while a member of staff is about to use one of its rows, and
 * checks that the action still reaches the person whose row was aimed at. The first table drives
 * tests that measure a target, reload the list through a notification and tap the old coordinates.
 * The second opens a dialog on a row, lets the data change, finishes the dialog and checks that
 * the rows keep their places until the user asks for the new content. Both fill the sandbox before
 * the page opens, since the positions depend on those rows.
 */
import type { Page } from '@playwright/test'
import { borrowingsOf } from '../sandbox/features/borrowing/rentalBorrow.ts'
import { chargeOrdersOf } from '../sandbox/features/servicePoint/chargeOrders.ts'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { notify } from '../sandbox/ground/phones.ts'
import type { World } from '../sandbox/world.ts'
import dayjs from '../src/platform/dayjs.ts'
import { expect, topPage, signInAs, test } from './app.ts'

/**
 * Two digits keep the names apart in hasText's substring search: 客户09 isn't part of the newcomer's
 * 客户99, as 客户9 would be.
 */
const nameOf = (index: number) => `客户${String(index).padStart(2, '0')}`
const phoneOf = (index: number) => `139000000${String(index).padStart(2, '0')}`
const indexes = [...Array(9).keys()]

interface MovingList {
  address: string
  staff: { phone: string, userId: string }
  fill: (world: World) => void
  change: (world: World) => void
  button?: string
  person: (index: number) => string
  call: string
}
const chargeOrders: MovingList = {
  address: 'pagesOrder/chargeOrder/orderManage', staff: { phone: '13800000007', userId: '7' }, button: '退款',
  person: phoneOf, call: 'chargeOrder/list',
  fill(world) {
    const orders = chargeOrdersOf(world)
    const paid = orders.find(({ payStatus, refundMoney }) => payStatus === '3' && !refundMoney)!
    // The order to copy is picked before this, since splice empties the very array it was found
    // in. Working in place matters too: a new array in the local variable wouldn't reach the
    // sandbox's world.
    orders.splice(0, orders.length, ...indexes.map(index => ({
      ...paid, id: `90${index}`, orderCode: `XC90${index}`, phonenumber: phoneOf(index),
    })))
  },
  change: world => chargeOrdersOf(world).unshift({
    ...chargeOrdersOf(world)[0], id: '999', orderCode: 'XC999', phonenumber: phoneOf(99),
  }),
}
const lists: Record<string, MovingList> = {
  'a payment comes in just before a tap, and the refund still opens for the right customer': chargeOrders,
  'a visit is cancelled just before a tap, and the worker still clocks in for the right customer': {
    address: 'pagesOrder/housekeeping-service/order?appointmentStatus=1', staff: { phone: '13800000006', userId: '6' }, button: '立即签到',
    person: nameOf, call: 'queryEmployOrderData',
    fill(world) {
      const orders = serviceOrdersOf(world)
      const taken = orders.find(({ appointmentStatus, employeePhone, work }) =>
        appointmentStatus === '3' && employeePhone === '13800000006' && work)!
      orders.splice(0, orders.length, ...indexes.map(index => ({
        ...taken, id: `2026010110000${index}`, contactPerson: nameOf(index),
        appointmentTime: `${dayjs().format('YYYY-MM-DD')} 0${index}:00-24:00`,
      })))
    },
    // Marks the first visit instead of adding a row, so a list that drops it moves up, not down.
    // The taps go to rows 1 and 7, so the person aimed at is still there.
    change: world => void (serviceOrdersOf(world)[0].appointmentStatus = '0'),
  },
  'a request comes in just before a tap, and the right request still opens': {
    address: 'pagespropertyServices/RentalBorrow/RentalOutbound', staff: { phone: '13800000005', userId: '5' },
    person: nameOf, call: 'rentalBorrowRecord',
    fill(world) {
      const borrowings = borrowingsOf(world)
      const waiting = borrowings.find(({ status }) => status === '2')!
      borrowings.splice(0, borrowings.length, ...indexes.map(index => ({ ...waiting, id: `80${index}`, borrowerName: nameOf(index) })))
    },
    change: world => void borrowingsOf(world).unshift({ ...borrowingsOf(world)[0], id: '899', borrowerName: nameOf(99) }),
  },
}

// Without touch support in the browser context, touchscreen.tap throws.
test.use({ hasTouch: true })
for (const [title, { address, staff, fill, change, button, person, call }] of Object.entries(lists)) {
  for (const [where, index] of [['at the top of the list', 1], ['further down', 7]] as const) {
    test(`${title} (${where})`, async ({ page, sandbox }) => {
      fill(sandbox.world)
      await signInAs(page, staff.phone)
      await page.goto(`/#/${address}`)
      const row = topPage(page).locator('.me-card, .borrowing-card').filter({ hasText: person(index) })
      const target = button ? row.getByRole('button', { name: button }) : row
      await target.scrollIntoViewIfNeeded()
      await page.waitForTimeout(1000)
      // Viewport coordinates, read once the scrolling has had time to settle. They keep their
      // values when the row itself moves later.
      const { x, y, width, height } = (await target.boundingBox())!

      change(sandbox.world)
      // Listens before the notification goes out, or a quick response could be missed. The data
      // has already changed by then, so the response carries the moved list.
      const loaded = page.waitForResponse(response => response.url().includes(call))
      notify(sandbox.world, staff.userId, '有变化', '请查看')
      await loaded
      await page.waitForTimeout(200)
      // Taps where the button was before the list moved.
      await page.touchscreen.tap(x + width / 2, y + height / 2)
      await expect((button ? page.getByRole('dialog') : topPage(page)).filter({ hasText: person(index) }).first()).toBeVisible()
    })
  }
}

/**
 * There is no call to wait for, because these tests watch for the button that announces new
 * content. With leaves set, the row that was acted on has to vanish from the list.
 */
const moves: Record<string, Omit<MovingList, 'call'> & { act: (page: Page) => Promise<unknown>, leaves?: boolean }> = {
  'the next customer pays during a refund': {
    ...chargeOrders,
    async act(page) {
      await page.getByPlaceholder('请输入退款原因').fill('多收了')
      await page.getByRole('button', { name: '确认退款' }).click()
    },
  },
  'another order comes in while a worker accepts one': {
    address: 'pagesOrder/housekeeping-service/order', staff: { phone: '13800000006', userId: '6' }, button: '接单', person: nameOf,
    leaves: true,
    fill(world) {
      const orders = serviceOrdersOf(world)
      const booked = orders.find(({ appointmentStatus }) => appointmentStatus === '2')!
      // The name goes into the address here, and rowOf finds it by its text just the same.
      // takeBefore lies 3,600,000 ms, so one hour, ahead, which keeps the offer open during the
      // test.
      orders.splice(0, orders.length, ...indexes.map(index => ({
        ...booked, id: `2026010110000${index}`, address: nameOf(index),
        work: { receiveStatus: '1', takeBefore: Date.now() + 3600_000, checkLogs: [] },
      })))
    },
    change(world) {
      const [first] = serviceOrdersOf(world)
      // The newcomer gets its own work object. With a shared one, a change to the accepted order's
      // work would show up in the newcomer too.
      serviceOrdersOf(world).unshift({ ...first, id: '20260101100099', address: nameOf(99), work: { ...first.work! } })
    },
    act: page => page.getByRole('dialog').getByRole('button', { name: '接单' }).click(),
  },
}
for (const [title, { address, staff, fill, change, button, person, act, leaves }] of Object.entries(moves)) {
  test(`${title}, and the other rows stay in their places`, async ({ page, sandbox }) => {
    fill(sandbox.world)
    await signInAs(page, staff.phone)
    await page.goto(`/#/${address}`)
    const rowOf = (index: number) => topPage(page).locator('article, .me-card').filter({ hasText: person(index) }).first()
    await rowOf(1).getByRole('button', { name: button }).click()
    const { y } = (await rowOf(1).boundingBox())!
    change(sandbox.world)
    await act(page)
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(topPage(page).getByRole('button', { name: '有新内容' })).toBeVisible()
    await expect(rowOf(1)).toHaveCount(leaves ? 0 : 1)
    await expect(rowOf(99)).toHaveCount(0)
    // If row 1 has left, row 2 must stand where row 1 stood; otherwise row 1 itself must not have
    // moved. With 0 digits, toBeCloseTo accepts a difference of less than half a pixel.
    expect((await rowOf(leaves ? 2 : 1).boundingBox())!.y).toBeCloseTo(y, 0)
    await topPage(page).getByRole('button', { name: '有新内容' }).click()
    await expect(rowOf(99)).toBeVisible()
  })
}
