/*
 * Checks the page where a user picks a day and a court to rent: what stays chosen when the day
 * changes, what shows when a day has no courts or fails to load, and how closing time affects the
 * free hours. The tests change the sandbox's venues, answers or clock between two taps and then
 * wait for the page to follow. The last test calls the function behind the hour bar directly.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { buildHourUsageBar } from '@/features/venues/hourUsage'
import { nextEightDays } from '@/features/venues/useEightDays'
import { topPage } from '@/platform/pages'
import { position } from '@/platform/position'
import { rentVenuesOf } from '~/sandbox/features/venues/venueRent'
import { Refusal } from '~/sandbox/http'
import { awaitPage, openApp, page, setTimeOfDay, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

/**
 * Index 0 is today. The tests tap the `day` label and compare the `date` that goes into the query.
 */
const days = nextEightDays()

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('the chosen court stays chosen on another day, even after a day without courts', async () => {
  await openApp('/pagesProperty/venueRent/venueRent?type=court')
  // Days and courts are both radios, so the joined text holds the chosen day as well as the chosen
  // court.
  const chosen = () => page().getAllByRole('radio', { checked: true }).map(radio => radio.textContent)
  await tap('羽毛球馆 2号场')
  fireEvent.click(page().getByText(days[3].day))
  await waitFor(() => expect(chosen().join()).toContain(days[3].day))
  await waitFor(() => expect(chosen().join()).toContain('羽毛球馆 2号场'))

  const courts = rentVenuesOf(sandbox.world).filter(({ type }) => type === 'court')
  // Moving the courts to another community leaves this one empty for one day. They come back
  // before the next day is tapped, and the court must then still be chosen without a new tap.
  courts.forEach(court => (court.communityId = '102'))
  fireEvent.click(page().getByText(days[4].day))
  await page().findByText('没有场地可以预约')
  courts.forEach(court => (court.communityId = '101'))
  fireEvent.click(page().getByText(days[5].day))
  await page().findByText('羽毛球馆 2号场')
  await tap('立即预约')
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesProperty/venueRent/venueRentApply' }))
  expect(topPage()!.query).toEqual({ type: 'court', communityId: '101', venueId: '2', date: days[5].date })
})

test('a newcomer without a house chooses a community and sees its courts', async () => {
  // Without a position the page can't find a community by itself, so the user has to choose one.
  position.replace({ isOn: async () => false, openSettings: async () => {}, locate: () => Promise.reject(new Error()) })
  await signIn('13800000004')
  await openApp('/pagesProperty/venueRent/venueRent?type=court')
  await tap('选择小区')
  await tap('江畔云庭')
  await awaitPage('pagesProperty/venueRent/venueRent')
  await page().findByText('羽毛球馆 2号场')
})

test('if a day can\'t be loaded, the user can try again, and the courts of the previous day don\'t show', async () => {
  await openApp('/pagesProperty/venueRent/venueRent?type=court')
  await page().findByText('羽毛球馆 2号场')
  // The first day has loaded by now, so the refusal hits just the day that is tapped next.
  sandbox.get('/app/communityNewVenue/list', () => {
    throw new Refusal('系统繁忙')
  })
  await tap(days[3].day)
  await page().findByText('重新加载')
  expect(page().queryByText('羽毛球馆 2号场')).toBeNull()
})

test('in the list, a court that has closed shows no free hours for today, but for tomorrow', async () => {
  setTimeOfDay('21:30')
  await openApp('/pagesProperty/venueRent/venueRent?type=court')
  const textOf = (name: string) => page().getByText(name).closest('[role=radio]')!.textContent
  await page().findByText('半场篮球')
  // The pattern takes whichever of the two texts comes first in the row; if a row has neither,
  // `exec` gives null and the test fails here.
  expect(['半场篮球', '羽毛球馆 2号场'].map(name => /今日已过开放时间|可预定时段/.exec(textOf(name)!)![0])).toEqual(['今日已过开放时间', '可预定时段'])
  await tap(days[1].day)
  await waitFor(() => expect(textOf('半场篮球')).toContain('可预定时段'))
})

test('the hours of a day may be numbers or texts, and a 0 at the end means midnight', () => {
  // A mark without an hour reads as '00' and free, while the 0 in the last place reads as '24'.
  const marks = [{ hour: 8, used: '1' }, { hour: '9', used: '2' }, {}, { hour: 0, used: '1' }]
  expect(buildHourUsageBar(marks)).toMatchObject({ labels: ['08', '09', '00', '24'], segments: ['used', 'free', 'free', 'used'] })
  expect(buildHourUsageBar(null).labels).toEqual([])
})
