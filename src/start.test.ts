/*
 * Starts the whole app with a fake push client that delivers one notification twice, as the launch
 * message and as a tap event. The page must open on top of the start page once, and the opening
 * must be reported once.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test, vi } from 'vitest'
import { createEvents } from '@/platform/events'
import { pageStack } from '@/platform/pages'
import { pushClient, type PushEvents } from '@/platform/push'
import { store } from '@/store'
import { tokenOf } from '~/sandbox/world'
import { openApp } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const events = createEvents<PushEvents>()
const reportOpened = vi.fn(async () => {})
/**
 * The slash is escaped here already, and the launch message encodes these extras once more, so
 * `%2F` arrives there as `%25252F`.
 */
const extras = encodeURIComponent(JSON.stringify({ path: 'pagesSub%2Fhealthdiet%2Fhealthdiet' }))

test('a tap on a notification starts the app and opens the notification\'s page only once', async () => {
  const asked = vi.fn(() => ({ trustedOrigins: ['example.com'] }))
  sandbox.get('/app/webview-bridge/config', asked)
  store.SET_token(tokenOf('13800000001'))
  pushClient.replace({
    start: async () => {}, registrationId: async () => '', on: events.on, setBadge: async () => {}, run: async () => undefined, reportOpened,
    takeLaunchMessage: vi.fn(async () => '').mockResolvedValueOnce(encodeURIComponent(JSON.stringify({ msg_id: 7, n_extras: extras }))),
  })
  await openApp('/pagesSub/agreement/privacy-policy')
  const opened = () => pageStack.map(page => page.path)
  const both = ['pagesSub/agreement/privacy-policy', 'pagesSub/healthdiet/healthdiet']
  await waitFor(() => expect(opened()).toEqual(both))
  // The same message in its other form: the id is now the text '7' under `msgId`, not the number 7
  // under `msg_id`.
  events.emit('tapped', JSON.stringify({ msgId: '7', notificationExtras: extras }))
  document.dispatchEvent(new Event('visibilitychange'))
  // Without this wait, the unchanged page list could pass before the app has reacted.
  await waitFor(() => expect(asked).toHaveBeenCalledTimes(2))
  expect(opened()).toEqual(both)
  expect(reportOpened.mock.calls).toEqual([['7']])
})
