/*
 * Checks that the login page and a tap on its button share one login while the carrier's pre-login
 * is still pending.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test, vi } from 'vitest'
import { carrierLogin } from '@/platform/carrierLogin'
import { topPage } from '@/platform/pages'
import { store } from '@/store'
import { openApp, tap } from '~/test/app'

test('a tap on one-click login doesn\'t start a second login if the page has already started one', async () => {
  const preLogins: (() => void)[] = []
  const login = vi.fn(async () => ({ simCard: 'simulated' }))
  const signIn = vi.spyOn(store, 'StartLogin')
  // Each pre-login stays pending until the test calls its stored `resolve`.
  carrierLogin.replace({ preLogin: () => new Promise<void>(resolve => preLogins.push(resolve)), login, close: async () => {} })
  await openApp('/pagesSub/login/login')
  await waitFor(() => expect(preLogins).toHaveLength(2)) // one call by the start of the app, and one by the login page
  await tap('一键登录')
  // Only now may anything go on, so a second login started by the tap would show up in the counts.
  preLogins.forEach(resolve => resolve())
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  expect([login, signIn].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})
