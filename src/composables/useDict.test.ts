/*
 * Checks `useDict` against a sandbox server that goes offline: calls for the missing dictionary
 * must stop, and the entries must load once the connection is back.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { wait } from '@/platform/timers'
import { inPage, openApp } from '~/test/app'
import { goOfflineAfter, sandbox } from '~/test/sandbox'
import { useDict } from './useDict'

beforeAll(() => openApp())

test('while the server can\'t be reached, a missing dictionary isn\'t called; it loads when the server is back', async () => {
  const goOnline = goOfflineAfter('/getAllDictByDictType')
  const handle = vi.spyOn(sandbox, 'handle')
  const countCalls = () => handle.mock.calls.filter(([{ url }]) => url?.includes('/getAllDictByDictType')).length
  const entries = inPage(() => useDict('approval_status'))
  await waitFor(() => expect(countCalls()).toBeGreaterThan(0))
  await wait(1000)
  const before = countCalls()
  // Six seconds outlast the first retry pause of 5000 ms in `useDict`, so a call made by that
  // timer would raise the count.
  await wait(6000)
  expect(countCalls()).toBe(before)
  handle.mockRestore()
  goOnline()
  window.dispatchEvent(new Event('online'))
  await waitFor(() => expect(entries.value?.length).toBeGreaterThan(0))
})
