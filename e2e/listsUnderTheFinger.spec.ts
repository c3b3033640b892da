import { borrowingsOf } from '../sandbox/features/borrowing/rentalBorrow.ts'
import { chargeOrdersOf } from '../sandbox/features/servicePoint/chargeOrders.ts'
import { serviceOrdersOf } from '../sandbox/features/serviceOrders/serviceOrders.ts'
import { notify } from '../sandbox/ground/phones.ts'
import type { World } from '../sandbox/world.ts'
import dayjs from '../src/platform/dayjs.ts'
import { expect, topPage, signInAs, test } from './app.ts'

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
const lists: Record<string, MovingList> = {
  'a payment comes in just before a tap, and the refund still opens for the right customer': {
    address: 'pagesOrder/chargeOrder/orderManage', staff: { phone: '13800000007', userId: '7' }, button: '退款',
    person: phoneOf, call: 'chargeOrder/list',
    fill(world) {
      const orders = chargeOrdersOf(world)
      const paid = orders.find(({ payStatus, refundMoney }) => payStatus === '3' && !refundMoney)!
      orders.splice(0, orders.length, ...indexes.map(index => ({
        ...paid, id: `90${index}`, orderCode: `XC90${index}`, phonenumber: phoneOf(index),
      })))
    },
    change: world => chargeOrdersOf(world).unshift({
      ...chargeOrdersOf(world)[0], id: '999', orderCode: 'XC999', phonenumber: phoneOf(99),
    }),
  },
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
      const { x, y, width, height } = (await target.boundingBox())!

      change(sandbox.world)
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
