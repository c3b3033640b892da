/*
 * Checks the day field of a form against a moving server clock: an untouched field follows today,
 * and a chosen day gives way only while it lies in the past.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import dayjs from '@/platform/dayjs'
import { startTimeCorrection } from '@/platform/now'
import { inPage, openApp } from '~/test/app'
import { keepFromToday } from './keepFromToday'

test('a form shows today until the user chooses a day; the chosen day stays until it has passed', async () => {
  await openApp('/pagesSub/agreement/privacy-policy')
  const day = inPage(() => keepFromToday(reactive({ day: '' }), 'day'))
  const phoneTime = Date.now()
  const dayAfter = (days: number) => dayjs(phoneTime).add(days, 'day').format('YYYY-MM-DD')
  const tellTime = (days: number) => startTimeCorrection()(new Date(Date.now() + days * 86_400_000).toUTCString())
  const shows = (days: number) => waitFor(() => expect(day.value).toBe(dayAfter(days)))

  // The server's day goes one ahead and then back; the empty field follows both ways, because
  // nothing is written into the form.
  for (const days of [1, 0]) {
    tellTime(days)
    await shows(days)
  }
  day.value = dayAfter(2)
  // With day 2 chosen, day 1 still shows 2 and day 3 shows 3. Back on day 0, the field shows 2
  // again, because the form has kept it.
  for (const [now, shown] of [[1, 2], [3, 3], [0, 2]]) {
    tellTime(now)
    await shows(shown)
  }
})
