/*
 * Drives the pages for booking venues in a browser and checks the outcome both on the screen and
 * in the sandbox's list of reservations. One test books three kinds of venue for one resident. The
 * other follows a single booking through payment, a scan by staff and a second resident who looks
 * at the same room. Both tests also change objects of `sandbox.world` directly, to move a closing
 * time or a booking, and the pages must then show the effect.
 */
import type { Page } from '@playwright/test'
import dayjs from 'dayjs'
import { venueReservationsOf } from '../sandbox/features/venues/venueReservations.ts'
import { venuesOf } from '../sandbox/features/venues/venues.ts'
import { expect, openOnOtherPhone, topPage, signInAs, test } from './app.ts'

/**
 * Chooses the third weekday button and opens the booking page of one room. Both residents go
 * through here, so they look at the same day and their hours can be compared. Waiting for 09:00
 * makes sure that the hours are there before the room is chosen.
 */
async function openRoom(page: Page) {
  await page.goto('/#/pagesProperty/venueRent/activityVenue/activityVenueList?type=gathering')
  const top = topPage(page)
  await top.getByRole('radio', { name: /^周/ }).nth(2).click()
  await top.getByRole('radio', { name: /邻里会客厅/ }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await expect(top.getByText('09:00', { exact: true })).toBeVisible()
  await top.getByRole('button', { name: '小满厅' }).click()
  return top
}

test('bookings of a hall, a kitchen and a court aren\'t mixed up when each is paid or cancelled, though they have the same number', async ({
  page, sandbox,
}) => {
  await signInAs(page, '13800000001')
  const top = topPage(page)
  // Stops at the payment request without answering it, so the caller can pay or cancel. The kind
  // appears twice in the path: 'catering' gives cateringVenue/cateringVenueList.
  async function book(place: string, kind: string, type: string) {
    await page.goto(`/#/pagesProperty/venueRent/${kind}Venue/${kind}VenueList?type=${type}`)
    if (kind !== 'fitness') await top.getByRole('radio', { name: /^周/ }).nth(2).click()
    await top.getByRole('radio', { name: new RegExp(place) }).click()
    await top.getByRole('button', { name: '立即预约' }).click()
    // The list and the venue's own page both have a button 立即预约. Waiting for this heading makes
    // sure that the next click presses the second one.
    await expect(top.getByRole('heading', { name: place })).toBeVisible()
    await top.getByRole('button', { name: '立即预约' }).click()
    await top.getByRole('button', { name: /^确认支付 ¥/ }).click()
  }
  // Needs a payment request that is still open. The place is checked too, since a page that finds
  // its booking by number alone could show another venue.
  async function pay(place: string) {
    await page.getByRole('button', { name: '确认付款' }).click()
    await expect(top.getByRole('heading', { name: '预约待使用' })).toBeVisible()
    await expect(top.getByText(place)).toBeVisible()
  }
  const [hall, kitchen, court] = ['小剧场', '亲子烘焙间', '2号羽毛球场']
  // A court can be booked only for today, so in this test it closes at midnight.
  venuesOf(sandbox.world).find(({ name }) => name === court)!.endTime = '24:00'
  await book(kitchen, 'catering', 'kitchen')
  await pay(kitchen)
  await book(hall, 'activity', 'gathering')
  await page.getByRole('button', { name: '取消付款' }).click()
  // Going back after the cancelled payment must lead to the hall's booking, not to the kitchen's,
  // which was paid just before.
  await page.goBack()
  await expect(top.getByText(/^暂未查到支付结果/)).toBeVisible()
  await expect(top.getByRole('heading', { name: hall })).toBeVisible()
  await book(court, 'fitness', 'gym')
  await pay(court)

  await top.getByRole('button', { name: '查看预约列表' }).click()
  // A locator searches anew at each use, so the court's card can be checked again after its status
  // has changed.
  const card = (place: string) => top.locator('article').filter({ hasText: place }).first()
  await expect(card(hall)).toContainText('待支付')
  await expect(card(kitchen)).toContainText('待使用')
  await card(court).getByRole('button', { name: '取消预约' }).click()
  await expect(top.getByRole('heading', { name: court })).toBeVisible()
  await top.getByText('请选择').click()
  await top.getByText('预约信息错误').click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByRole('button', { name: '提交' }).click()
  await expect(card(court)).toContainText('已退款')
  // The newest booking comes first, so these three are court, hall and kitchen, the reverse of the
  // order in which they were booked.
  const made = venueReservationsOf(sandbox.world).slice(0, 3)
  // Three equal ids leave one entry in the set. If the numbers differed, this test would no longer
  // prove anything about a mix-up.
  expect(new Set(made.map(({ id }) => id)).size).toBe(1)
  // The codes match the cards above: '6' is the refunded court, '1' the unpaid hall and '2' the
  // paid kitchen.
  expect(made.map(({ newVenueName, status }) => [newVenueName, status])).toEqual([[court, '6'], [hall, '1'], [kitchen, '2']])

  await card(hall).getByRole('button', { name: '去支付' }).click()
  await top.getByRole('button', { name: /^确认支付 ¥/ }).click()
  await pay(hall)
})

test('a resident books a room, pays and shows the code; staff let them in on that day; another resident finds the hours taken', async ({
  page, browser, sandbox,
}) => {
  await signInAs(page, '13800000001')
  const top = await openRoom(page)
  // The booking now lasts from 09:00 to 11:00. That is why the neighbour later finds 09 and 10
  // taken, but 11:00 free.
  await top.getByRole('button', { name: '加一小时' }).click()
  await top.getByRole('button', { name: '立即预约' }).click()
  await top.getByRole('button', { name: /^确认支付 ¥/ }).click()
  await page.getByRole('button', { name: '确认付款' }).click()
  const code = top.getByAltText('二维码')
  await expect(top.getByRole('heading', { name: '预约待使用' })).toBeVisible()
  // The code is photographed once and used for both scans, so only the booking's time can change
  // the result.
  const picture = { name: 'code.png', mimeType: 'image/png', buffer: await code.screenshot({ animations: 'disabled' }) }

  const staff = await openOnOtherPhone(browser, '13800000005')
  async function scan() {
    await staff.goto('/#/pagesProperty/venueRent/reservationVerify')
    await topPage(staff).getByRole('button', { name: '点击扫描核验' }).click()
    await staff.getByRole('dialog', { name: '扫一扫' }).locator('input[type=file]').setInputFiles(picture)
  }
  await scan()
  await expect(topPage(staff).getByText(/^未到预约时间/).first()).toBeVisible()
  const [booked] = venueReservationsOf(sandbox.world)
  const { reservationDate, startTime, endTime } = booked
  // `booked` is the sandbox's own object. Moving it to the whole of today lets the scan succeed at
  // any time the test runs.
  Object.assign(booked, { reservationDate: dayjs().format('YYYY-MM-DD'), startTime: '00:00', endTime: '24:00' })
  await scan()
  await expect(topPage(staff).getByRole('heading', { name: '核验成功' })).toBeVisible()
  await expect(topPage(staff).getByText('王晓梅')).toBeVisible()
  // The chosen day and hours must be back before the neighbour opens the room, or 09 and 10 would
  // look free.
  Object.assign(booked, { reservationDate, startTime, endTime })

  const neighbour = await openOnOtherPhone(browser, '13800000002')
  const later = await openRoom(neighbour)
  for (const hour of ['09', '10']) {
    await expect(later.getByRole('listitem').filter({ hasText: new RegExp(`^${hour}$`) })).toHaveClass(/used/)
  }
  await expect(later.getByText('11:00', { exact: true })).toBeVisible()
  // The neighbour's page still shows 11:00 as free. Moving the booking there now has the same
  // effect as somebody taking that hour after the page was loaded.
  Object.assign(booked, { startTime: '11:00', endTime: '12:00' })
  await later.getByRole('button', { name: '立即预约' }).click()
  await expect(neighbour.getByText('手慢了，该时段刚刚被预约，请选择其他时间')).toBeVisible()
  // After the refusal the room is still chosen, so the neighbour only needs another time.
  await expect(later.getByRole('button', { name: '小满厅' })).toHaveAttribute('aria-pressed', 'true')
})
