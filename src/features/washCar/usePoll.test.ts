/*
 * Checks with a short interval that polling survives one lost call but pauses after the second,
 * until the server can be reached again.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test, vi } from 'vitest'
import { request } from '@/api/request'
import { wait } from '@/platform/timers'
import { inPage, openApp } from '~/test/app'
import { goOfflineAfter, sandbox } from '~/test/sandbox'
import { usePoll } from './usePoll'

test('one lost call doesn\'t stop the next ones, but after two the app waits for the server', async () => {
  await openApp()
  sandbox.get('/test/wash', () => ({}))
  const load = vi.fn(() => request({ url: '/test/wash' }))
  const goOnline = goOfflineAfter('/test/wash')
  const { isLost } = inPage(() => usePoll(load, 50))
  await waitFor(() => expect(load).toHaveBeenCalledTimes(2))
  // Eight intervals of 50 ms pass here, so a poll that hadn't paused would have called again.
  await wait(400)
  expect(load).toHaveBeenCalledTimes(2)
  goOnline()
  await waitFor(() => expect(isLost.value).toBe(false))
})
