/*
 * Checks which visit times can be chosen and what the picker reports, at fixed times on one date.
 * The working hours are tested directly. The other tests mount the picker, click as a user would,
 * and compare the collected answers, with stock slots coming from a sandbox route.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { afterEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { startClock } from '@/composables/clock'
import { createEvents } from '@/platform/events'
import type { Page } from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'
import { sandbox } from '~/test/sandbox'
import { listWorkingHours, listDays } from './timeSlots'
import VisitTimes, { type AppointmentTimeChoice } from './VisitTimes.vue'

afterEach(() => void vi.useRealTimers())

function setTime(time: string) {
  // Only Date is faked. Real timers keep running, which waitFor and the pauses in these tests
  // depend on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`2026-03-04T${time}`) })
}

/**
 * Queries are bound to the picker's own element, so they don't find pickers that other tests put
 * into the same document.
 */
function open(props: object) {
  const answers: AppointmentTimeChoice[] = []
  const place = document.body.appendChild(document.createElement('div'))
  createApp({ render: () => h(VisitTimes, { ...props, onGetTime: choice => answers.push(choice) }) })
    .provide(pageKey, { events: createEvents(), backHandlers: new Set(), popups: new Set(), loadErrors: new Set() } as unknown as Page)
    .mount(place)
  return { answers, picker: within(place) }
}

test.each([
  ['06:20', 10, '08:00-09:00'],
  ['09:00', 8, '10:00-11:00'],
  ['16:59', 1, '17:00-18:00'],
  ['17:00', 0, undefined],
])('at %s, %i hours of today can still be booked, and the first is %s', (time, count, first) => {
  setTime(time)
  const [today, tomorrow] = listDays()
  // At 06:20 the opening hour sets the start and not the clock, so today has all ten hours, like
  // tomorrow.
  expect(listWorkingHours(today)).toHaveLength(count)
  expect(listWorkingHours(today)[0]?.label).toBe(first)
  expect(listWorkingHours(tomorrow)).toHaveLength(10)
})

test('slots that are full or have begun can\'t be chosen; on another day the same hour stays selected if it is free there', async () => {
  // At exactly 09:00 today's first slot counts as begun and disappears, while the full one at
  // 10:00 is shown disabled.
  setTime('09:00')
  const slot = (hour: string, soldOut = false) =>
    ({ slotConfigId: `s${hour}`, slotLabel: `${hour}:00-${hour}:50`, startTime: `${hour}:00`, soldOut, remaining: soldOut ? 0 : 1 })
  const days: Record<string, object[]> = {
    '2026-03-04': [slot('09'), slot('10', true), slot('14')],
    '2026-03-05': [slot('09'), slot('14')],
    '2026-03-06': [slot('09'), slot('14', true)],
  }
  let release = () => {}
  const late = new Promise<void>(resolve => (release = resolve))
  sandbox.get('/app/service/:id/availableSlots', async ({ query: { appointmentDate } }) => {
    // The answer for the third day waits until release is called, so it can arrive after that of a
    // day chosen later.
    if (appointmentDate === '2026-03-06') await late
    return { appointmentDate, slots: days[appointmentDate] }
  })
  const { answers, picker } = open({ serviceId: 7, stockControlEnabled: 'Y', initialAppointmentTime: '2026-03-05 14:00-14:50' })
  await waitFor(() => expect(picker.getByText('14:00-14:50').getAttribute('aria-pressed')).toBe('true'))

  fireEvent.click(picker.getByText('今天'))
  await waitFor(() => expect(picker.getByText('10:00-10:50')).toHaveProperty('disabled', true))
  expect(picker.queryByText('09:00-09:50')).toBeNull()

  // The third day is left before its slots arrive. They are released once those of the second day
  // are shown, and must not replace them.
  fireEvent.click(picker.getByText('后天'))
  fireEvent.click(picker.getByText('明天'))
  await waitFor(() => picker.getByText('09:00-09:50'))
  release()
  // Lets the late answer reach the picker before the choice is confirmed.
  await new Promise(resolve => setTimeout(resolve, 50))
  fireEvent.click(picker.getByText('确定'))
  // The slot chosen at the start has survived the visits to the other days, and comes with the
  // date and stock id of the second day.
  expect(answers).toEqual([{
    date: '2026-03-05', appointmentDate: '2026-03-05', time: '14:00-14:50', appointmentTime: '2026-03-05 14:00-14:50', slotConfigId: 's14',
  }])

  fireEvent.click(picker.getByText('后天'))
  await waitFor(() => expect(picker.getByText('14:00-14:50')).toHaveProperty('disabled', true))
  fireEvent.click(picker.getByText('确定'))
  // The hour is full on the third day, so confirming there adds no answer to the one from before.
  expect(answers).toHaveLength(1)
})

test('a day that the user chose before midnight stays selected afterwards, and "明天" is then called "今天"', async () => {
  startClock()
  setTime('23:50')
  const { answers, picker } = open({})
  fireEvent.click(await picker.findByText('明天'))
  fireEvent.click(await picker.findByText('14:00-15:00'))
  // The chosen date is now today. At 07:10 no working hour has begun, so 14:00 is still on offer.
  vi.setSystemTime('2026-03-05T07:10')
  // This click comes before the picker has caught up with the new day, and must not give an
  // answer. The one after the waits does.
  fireEvent.click(picker.getByText('确定'))
  expect(answers).toEqual([])
  await waitFor(() => expect(picker.getByText('今天').parentElement!.getAttribute('aria-selected')).toBe('true'))
  await waitFor(() => expect(picker.getByText('14:00-15:00').getAttribute('aria-pressed')).toBe('true'))
  fireEvent.click(picker.getByText('确定'))
  // Working hours don't come from stock, so the answer has neither appointmentDate nor
  // slotConfigId.
  expect(answers).toEqual([{ date: '2026-03-05', time: '14:00-15:00', appointmentTime: '2026-03-05 14:00-15:00' }])
})
