/*
 * Checks the pages on which staff book hours for other people and scan reservations at the door,
 * including who may open them. The tests add or change reservations in the sandbox, let the app
 * act, and compare its texts with the stored records. The scanner is replaced by a function that
 * returns whatever the test has set last. The final test calls the code parser and the hour slots
 * directly.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test } from 'vitest'
import { buildVenueVerifyCode } from '@/features/venues/reservations'
import { nextEightDays } from '@/features/venues/useEightDays'
import { parseVenueVerifyCode } from '@/features/venues/verification'
import { refreshTopPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { venueReservationsOf } from '~/sandbox/features/venues/venueReservations'
import { venuesOf } from '~/sandbox/features/venues/venues'
import { dialogs, topPath, openApp, page, awaitPage, signIn, tap } from '~/test/app'
import { loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'
import { buildHourSlots, tapHourSlot, type HourRange } from './ActivityForOthers/hourSlots'

const reservations = venueReservationsOf(sandbox.world)
const folder = '/pagesProperty/venueRent'

beforeAll(async () => {
  await openApp()
  await signIn('13800000005')
})

test('a page for staff opens only for users who have it in their menu', async () => {
  await signIn()
  for (const path of ['reservationVerify', 'adminRent/index', 'adminRent/activityAdminApply']) {
    // The app may end up on another page than the one asked for, so a rejection is ignored here;
    // the dialog and the path below decide.
    await openApp(`${folder}/${path}`).catch(() => {})
    await dialogs().findByText('您没有该功能的使用权限')
    expect(topPath()).toBe('pages/home/home')
  }
})

test('staff book hours for another person free of charge; if the answer gets lost, the app says that the hours are taken now', async () => {
  await openApp(`${folder}/adminRent/index?communityId=101`)
  await tap('共享空间活动类型场地')
  await awaitPage('pagesProperty/venueRent/adminRent/activityAdminApply')
  // As long as the venue isn't drawn, the click gets null and throws, and `waitFor` tries again.
  await waitFor(() => fireEvent.click(document.querySelector('.page.top main .venue')!))
  await tap('邻里会客厅', dialogs)
  await page().findByText('望江厅')
  const { day, date } = nextEightDays()[3]
  await tap(day)
  await tap('09:00-10:00')
  // The second tap extends the choice to all hours from 09:00 to 12:00, which makes 3 hours.
  await tap('11:00-12:00')
  await page().findByText('3小时', { exact: false })
  const { id: newVenueId } = venuesOf(sandbox.world).find(({ name }) => name === '邻里会客厅')!
  // Goes to the end of the list, so that `reservations[0]` is still the place where the app's own
  // booking turns up later.
  reservations.push({
    ...reservations[0], id: 'other', reservationType: 'A', status: '2', newVenueId, reservationDate: date, startTime: '12:00',
    endTime: '13:00',
  })
  refreshTopPage()
  await waitFor(() => expect(page().getByText('12:00-13:00')).toHaveProperty('disabled', true))
  const before = reservations.length
  // The booking is made, but its answer gets lost. The list grows by one, and the page has to find
  // out for itself that the hours are taken.
  loseAnswers('/addTwo', 1)
  await tap('确认代预约')
  await dialogs().findByText(/^没有收到预约结果。所选时段现在已被预约/)
  await tap('知道了', dialogs)
  expect(page().getByText('11:00-12:00')).toHaveProperty('disabled', true)
  expect(reservations.length).toBe(before + 1)
  expect(reservations[0]).toMatchObject({
    newVenueName: '邻里会客厅', detailName: '望江厅', reservationDate: date, startTime: '09:00', endTime: '12:00', amount: 0, status: '2',
  })
  await tap('17:00-18:00')
  await tap('确认代预约')
  await dialogs().findByText('代预约成功')
  await awaitPage('pagesProperty/venueRent/adminRent/index')
})

test('when staff scan a reservation, it is accepted if it is paid and for today; otherwise staff read the reason', async () => {
  // `scan` reads this variable when it is called, so a new value counts from the next tap on.
  let scanned = { result: '', scanType: 'QR_CODE' }
  scanner.replace({ scan: async () => scanned })
  await openApp(`${folder}/reservationVerify`)
  // A barcode and a QR code for something else get different messages, and neither leads to the
  // result page.
  for (const [result, scanType, answer] of [['6901234567892', 'EAN_13', '请扫描预约核验二维码'], ['{"type":"visitor"}', 'qr', '请扫描有效的预约核验二维码']]) {
    scanned = { result, scanType }
    await tap('点击扫描核验')
    await dialogs().findByText(answer)
  }
  const paid = reservations.find(({ status, newVenueName }) => status === '2' && newVenueName === '私享厨房·望江间')!
  const today = dayjs().format('YYYY-MM-DD')
  // The changes add up on one record: the last case keeps status 2 from the one before. Its hours
  // run from 00:00 to 24:00, so it passes at any time of the day.
  const cases: [change: object, title: string, text: string | RegExp][] = [
    [{ status: '1' }, '核验失败', refusalPattern('该预约尚未支付')],
    [{ status: '2' }, '核验失败', refusalPattern('未到预约时间')],
    [{ reservationDate: today, startTime: '00:00', endTime: '24:00', detailName: '东间' }, '核验成功', /^私享厨房·望江间/],
  ]
  for (const [change, title, text] of cases) {
    // `Object.assign` returns the changed record itself, so the server and the code both know the
    // new state.
    scanned = { result: buildVenueVerifyCode(Object.assign(paid, change)), scanType: 'QR_CODE' }
    await openApp(`${folder}/reservationVerify`)
    await tap('点击扫描核验')
    await awaitPage('pagesProperty/venueRent/reservationVerifyResult')
    await page().findByRole('heading', { name: title })
    expect(page().getAllByText(text).length).toBeGreaterThan(0)
  }
  await openApp(`${folder}/reservationVerify`)
  loseAnswers('/verify', 1)
  await tap('点击扫描核验')
  await dialogs().findByText(/^没有收到结果，可能已经成功/)
  await awaitPage('pagesProperty/venueRent/reservationVerify')
  await openApp(`${folder}/reservationVerify`)
  // Opened without a scan just before, the result page has nothing to show and asks for a new
  // scan.
  await openApp(`${folder}/reservationVerifyResult`)
  await page().findByText('核验结果已失效，请重新扫码')
})

test('the app reads the scanned codes, and staff can choose only free hours without gaps', () => {
  // `more` comes last, so it can replace a valid field with a bad one.
  const code = (more: object) => JSON.stringify({ biz: 'venue_reservation_verify', v: 1, id: 7, reservationType: 'b', ...more })
  expect(parseVenueVerifyCode(` ${code({})} `)).toEqual({ id: '7', reservationType: 'B' })
  for (const bad of ['', 'x', '[]', code({ id: ' ' }), code({ reservationType: '' }), code({ biz: 'visitor' })]) {
    expect(parseVenueVerifyCode(bad)).toBeUndefined()
  }

  // The date lies far ahead, so no slot is dropped as begun. Slot 2 starts at 10:00, the hour that
  // is marked as used.
  const slots = buildHourSlots({ open: 8 * 60, close: 18 * 60 + 30 }, '2099-03-05', [{ hour: 10, used: '1' }])
  expect([slots.length, slots.at(-1)!.end, slots[2].taken]).toEqual([10, '18:00', true])
  expect(buildHourSlots({ open: 600, close: 540 }, '2099-03-05')).toEqual([])
  // Slot 2 is taken, so going from 1 to 4 clears the choice, while 3 to 6 has no gap. A tap on
  // slot 1 in the run 0 to 1 starts again at 1.
  const taps: [run: HourRange | undefined, tapped: number, next: HourRange | undefined][] = [
    [undefined, 1, [1, 1]], [[1, 1], 1, [1, 1]], [[1, 1], 4, undefined], [[1, 1], 0, [0, 0]], [[0, 0], 1, [0, 1]], [[0, 1], 1, [1, 1]],
    [[3, 4], 6, [3, 6]],
  ]
  for (const [run, tapped, next] of taps) expect(tapHourSlot(slots, run, tapped)).toEqual(next)
})
