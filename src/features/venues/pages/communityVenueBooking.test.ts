/*
 * Drives the venue pages as a signed-in user against the sandbox server, mostly by booking a hall
 * from the choice of a day to the stored reservation. `bookings` is the sandbox's own list: the
 * tests add entries to act as a neighbour, and read the last entry to see what was stored. Other
 * helpers change, lose or refuse the server's answers. The last tests cover the choice of slots,
 * QR codes and payment addresses.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test } from 'vitest'
import { pageStack, push } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { hallBookingsOf } from '~/sandbox/features/venues/communityVenues'
import { dialogs, openApp, page, awaitSiteAddress, awaitPage, setTimeOfDay, signIn, tap, type } from '~/test/app'
import { loseAnswers, rewriteAnswers, sandbox, turnAwayNext } from '~/test/sandbox'
import { selectContiguousSlots } from '../contiguousSlots'

const bookings = hallBookingsOf(sandbox.world)
const day = (inDays: number) => dayjs().add(inDays, 'day')

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a hall is booked for hours without gaps; if somebody else was faster, the user reads so and keeps their entries', async () => {
  await openApp()
  await push('/pagesProperty/venueRent/apply', { id: 1 })
  await tap('预约时间')
  await tap(day(4).format('MM-DD'))
  // In the sandbox, the day four days ahead is fully booked. The test of linked days relies on
  // this too.
  await dialogs().findByText(`${day(4).format('MM月D日')}已约满`)
  await tap(day(1).format('MM-DD'))
  await tap('09:00-10:00')
  await tap('11:00-12:00')
  // The hour from 10:00 lies between the two ticked ones and is taken, so the second tick is
  // refused.
  await dialogs().findByText('该时间段有已被预约的时间点')
  // The first slot is still ticked, and this tap unticks it. Otherwise the next tap would be
  // refused again.
  await tap('09:00-10:00')
  await tap('11:00-12:00')
  await tap('13:00-14:00')
  await tap('确定')
  // Nobody tapped 12:00-13:00. It was added because it lies between the ticked hours.
  await waitFor(() => page().getByDisplayValue(`${day(1).format('MM-DD')} 11:00-14:00`))

  fireEvent.click(await page().findByRole('button', { name: '提交' }))
  await page().findByText('请输入预约用途')
  await type('请输入内容', '合唱团排练')
  const other = { ...bookings[0], reservationDate: day(1).format('YYYY-MM-DD'), startTime: '13:00', endTime: '14:00' }
  // The neighbour takes 13:00-14:00 after the user has chosen it, so only the server can notice
  // the clash.
  bookings.push(other)
  fireEvent.click(await page().findByRole('button', { name: '提交' }))
  await dialogs().findByText('手慢了，该时段刚刚被预约，请选择其他时间')
  page().getByDisplayValue('合唱团排练')

  // Only the time is cleared, and the purpose typed above is kept for the next attempt.
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('请选择预约时间').value).toBe(''))
  await tap('预约时间')
  await tap('11:00-12:00')
  await tap('确定')
  await waitFor(() => page().getByDisplayValue(`${day(1).format('MM-DD')} 11:00-12:00`))
  fireEvent.click(await page().findByRole('button', { name: '提交' }))
  await awaitPage('pages/home/home')
  expect(bookings.at(-1)).toMatchObject({ userId: '1', startTime: '11:00', endTime: '12:00' })
})

test('the day in a link stays selected though it is fully booked; without such a day, the first free one is selected', async () => {
  const [today, tomorrow, full, yesterday, later] = [0, 1, 4, -1, 8].map(inDays => day(inDays).format('YYYY-MM-DD'))
  // With today full, tomorrow is the first free day, whatever the time at which the test runs.
  rewriteAnswers('/getNextEightDaysStatus', day => day.date === today ? { ...day, fullyBooked: true } : day)
  // Each pair holds the day in the link and the day that must be selected. Yesterday and the day
  // eight days ahead can't be chosen, so they give tomorrow, as does an empty date.
  for (const [linked, selected] of [[full, full], [today, today], [yesterday, tomorrow], [later, tomorrow], ['', tomorrow]]) {
    await openApp(`/pagesProperty/venueRent/apply?id=1&date=${linked}`)
    await tap('预约时间')
    await waitFor(() => expect(page().getByRole('radio', { checked: true }).textContent).toContain(selected.slice(5)))
  }
})

test('in the evening, when the hall has no free hour left, tomorrow is selected', async () => {
  setTimeOfDay('20:30')
  await openApp('/pagesProperty/venueRent/apply?id=1')
  await page().findByText('预约时间')
  await wait(20)
  await tap('预约时间')
  await waitFor(() => expect(page().getByRole('radio', { checked: true }).textContent).toContain(day(1).format('MM-DD')))
  // Today is shown as full although only the clock has changed.
  expect(page().getByRole('radio', { name: /今天/ }).textContent).toContain('约满')
})

test('if the answer to a booking gets lost, the hall is booked only once, and the user reads that its hours are now taken', async () => {
  store.SET_currentCommunity(sandbox.world.communities[2])
  // The hall's community is set apart from the selected one, to show that the reservation gets the
  // hall's, 101.
  rewriteAnswers('/app/communityVenue/1', hall => ({ ...hall, communityId: '101' }))
  await push('/pagesProperty/venueRent/apply', { id: 1 })
  await tap('预约时间')
  await tap(day(3).format('MM-DD'))
  await tap('16:00-17:00')
  await tap('确定')
  await type('请输入内容', '家长会')
  const before = bookings.length
  // The server stores the booking, but the page never hears of it.
  loseAnswers('/app/communityVenueReservation', 1)
  fireEvent.click(await page().findByRole('button', { name: '提交' }))
  await dialogs().findByText(/^没有收到预约结果。所选时段现在已被预约/)
  await tap('知道了', dialogs)
  expect(page().getByPlaceholderText<HTMLInputElement>('请选择预约时间').value).toBe('')
  page().getByDisplayValue('家长会')
  // Exactly one more entry proves that the page didn't send the booking again by itself.
  expect(bookings.length).toBe(before + 1)
  expect(bookings.at(-1)).toMatchObject({ communityId: '101' })
})

// Each row holds the state of the hours after the failure and the advice that ends the message.
test.each([
  ['free', '请重新提交'], ['taken by a neighbour', '所选时段现在已被预约，请选择其他时段'],
])('if the server is too busy for a booking, the user reads that it has probably failed, and what they can do if the hours are %s', async (hours, text) => {
  await push('/pagesProperty/venueRent/apply', { id: 1 })
  await tap('预约时间')
  await tap(day(5).format('MM-DD'))
  await tap('16:00-17:00')
  await tap('确定')
  await type('请输入内容', '家长会')
  turnAwayNext('/app/communityVenueReservation')
  fireEvent.click(await page().findByRole('button', { name: '提交' }))
  const reservationDate = day(5).format('YYYY-MM-DD')
  // This runs right after the click with no `await` between, so the neighbour's booking is there
  // before the page can handle the refusal.
  if (hours !== 'free') bookings.push({ ...bookings[0], reservationDate, startTime: '16:00', endTime: '17:00' })
  await dialogs().findByText(`系统繁忙，这次预约很可能没有成功。${text}。`)
})

test('the hours between two ticked ones are selected too, unless one of them is taken', () => {
  // The slots are out of order on purpose, and 12 is taken. The padding matters because starts are
  // compared as text, where "9" would come after "11".
  const slots = [11, 9, 10, 12, 13].map(
    hour => ({ startTime: `${hour}`.padStart(2, '0'), endTime: '', timeSlot: '', available: hour !== 12 }),
  )
  expect(selectContiguousSlots(slots, ['11', '09'])).toEqual(['09', '10', '11'])
  expect(selectContiguousSlots(slots, ['11', '13'])).toBeUndefined()
  expect(selectContiguousSlots(slots, [])).toEqual([])
})

test('the QR code at a venue opens the page that books it for today, and an unknown code opens the home page', async () => {
  const scene = (record: object) => `http://welmo/venue?scene=${Buffer.from(JSON.stringify(record)).toString('base64url')}`
  await openApp('/pages/home/home')
  await push('/pagesProperty/venueRent/scanBridge', { q: scene({ biz: 'fitness', cid: '101', vid: '1', t: '2' }) })
  await awaitPage('pagesProperty/venueRent/fitnessVenue/fitnessVenueApply')
  // The code holds no date, so the page must add today's.
  expect(pageStack.at(-1)!.query).toEqual({ type: '2', communityId: '101', venueId: '1', date: day(0).format('YYYY-MM-DD') })
  // Only the home page and the booking page are left, so going back doesn't lead to the scan page
  // again.
  expect(pageStack).toHaveLength(2)

  await push('/pagesProperty/venueRent/scanBridge', { q: scene({ biz: 'rocket', cid: '101', vid: '1' }) })
  await page().findByText('无法识别二维码')
  await awaitPage('pages/home/home')
})

test('the payment page opens only web addresses, whether they are URL-encoded or not', async () => {
  const shown = async (url: string) => {
    await openApp('/pages/home/home')
    await push('/pagesProperty/venueRent/paymentWebview', { url })
    return awaitSiteAddress()
  }
  expect(await shown('https%3A%2F%2Fpay.example%2F%3Fa%3D1')).toBe('https://pay.example/?a=1')
  // This address is readable already. Decoding it once more would turn "%2Fa" into "/a" and change
  // the parameter.
  expect(await shown('https://pay.example/?to=%2Fa')).toBe('https://pay.example/?to=%2Fa')
  // Such an address would run a script instead of opening a site, so nothing may be opened.
  expect(await shown('javascript%3Aalert(1)')).toBeUndefined()
})
