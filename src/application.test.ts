/*
 * Runs the whole app against a fake phone and checks what push messages do: open a page, be read
 * aloud or raise the badge count. Tests emit events as the phone would, or let takeLaunchMessage
 * answer once, and then look at the page stack, the spoken texts and the storage. The fakes are
 * put in place before beforeAll opens the app and signs in, and the tests share that app, its
 * session and its storage.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { audioPlayer } from '@/platform/audio'
import { createEvents } from '@/platform/events'
import { addNavigationGuard, pageStack, push } from '@/platform/pages'
import { stopOpening } from '@/platform/pages/loadPage'
import { pushClient, type PushEvents } from '@/platform/push'
import { getStorage } from '@/platform/storage'
import { store } from '@/store'
import { dialogs, openApp, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { pushService } from './services/push/pushService'

const events = createEvents<PushEvents>()
const phone = {
  start: async () => {},
  registrationId: vi.fn(async () => ''),
  on: events.on,
  setBadge: vi.fn(async () => {}),
  takeLaunchMessage: vi.fn(async () => ''),
  reportOpened: vi.fn(async () => {}),
  run: async () => undefined,
}
pushClient.replace(phone)
const spoken = vi.fn<(text: string) => Promise<void>>(async () => {})
// The sandbox answers a speech call with the text itself, so reading the sound as text tells what
// would have been heard.
audioPlayer.replace({ play: async sound => spoken(await sound.text()) })
sandbox.get('/tts/text', ({ query }) => new Response(query.text))

const opened = () => pageStack.map(page => page.path)
const foreground = () => document.dispatchEvent(new Event('visibilitychange'))

beforeAll(async () => {
  await openApp()
  await signIn()
})
// Each test starts on a page that no notification here leads to, so a page found on top later was
// opened by the test.
beforeEach(() => openApp('/pagesSub/agreement/privacy-policy'))

/** The phone may report a tap on a notification as an event, as the app's launch message, or in both ways. */
type Report = 'tap' | 'launch'
const diet = 'pagesSub/healthdiet/healthdiet'
const asJson = JSON.stringify({ url: `/${diet}` })

// Each row has a title, the reports in the order of their arrival, and the path that must open.
// The extras come as an object, as JSON or as URL-encoded JSON, and an empty text or the path "/"
// names no page to open.
test.each<[string, [Report, unknown][], string]>([
  ['the phone reports the tap, then the launch', [['tap', { path: diet }], ['launch', { path: diet }]], diet],
  ['the phone reports the launch first', [['launch', asJson], ['tap', asJson]], diet],
  ['only the launch names the page', [['tap', ''], ['launch', encodeURIComponent(asJson)]], diet],
  ['only the tap names the page', [['launch', { path: '/' }], ['tap', { route: diet }]], diet],
  ['the page is a tab', [['tap', { path: '/pages/mime/mime?from=push' }]], 'pages/mime/mime'],
])('one tap opens one page: %s', async (name, reports, path) => {
  for (const [way, extras] of reports) {
    if (way === 'tap') events.emit('tapped', JSON.stringify({ msgId: name, notificationExtras: extras }))
    else {
      // Both reports carry the row's title as their id, under msgId or msg_id, which marks them as
      // the same notification.
      phone.takeLaunchMessage.mockResolvedValueOnce(JSON.stringify({ msg_id: name, n_extras: extras }))
      await pushService.handleLaunchIntent()
    }
  }
  await waitFor(() => expect(opened().at(-1)).toBe(path))
  // A second report that opened the page again would make this two.
  expect(opened().filter(page => page === path)).toHaveLength(1)
})

test('if the user goes back while a notification\'s page loads, that page doesn\'t open', async () => {
  await push('/pagesSub/agreement/user-agreement')
  const before = opened()
  let letIn = () => {}
  // The guard holds the navigation until letIn is called, which keeps the page in the state of
  // loading.
  const remove = addNavigationGuard(() => new Promise(resolve => (letIn = () => resolve(true))))
  events.emit('tapped', JSON.stringify({ msgId: 'late', notificationExtras: { path: '/pagesSub/mime/about' } }))
  // Repeated until there is an opening to stop, because the tap is handled asynchronously.
  await waitFor(() => expect(stopOpening()).toBe(true))
  letIn()
  remove()
  // A page that opened wrongly would need some time to show up, so the stack is compared only
  // after a pause.
  await new Promise(resolve => setTimeout(resolve, 500))
  expect(opened()).toEqual(before)
})

test('staff are asked to allow notifications as soon as they have signed in', async () => {
  // Without the stored mark, an earlier question can't keep this one from appearing.
  localStorage.removeItem('notifications_asked')
  await signIn('13800000007')
  await tap('暂不', dialogs)
})

test('messages of payments are read aloud one after the other, and notifications are counted until the user opens the app', async () => {
  let end = () => {}
  // The first playback stays unfinished until end is called, so the second text has to wait in the
  // queue.
  spoken.mockReturnValueOnce(new Promise(resolve => (end = resolve)))
  events.emit('notified', JSON.stringify({ notificationTitle: '收费到账通知', notificationContent: '到账十元' }))
  // All three share the id 9: the empty one isn't read and doesn't use up the id, the next is
  // read, and the last is dropped as a repetition.
  for (const content of ['', '到账二十元', '到账二十元']) events.emit('message', JSON.stringify({ msg_id: 9, message: JSON.stringify({ content }) }))
  events.emit('notified', JSON.stringify({ notificationTitle: '社区通知', notificationContent: '明日停水' }))
  events.emit('message', 'no record')
  await waitFor(() => expect(spoken.mock.calls).toEqual([['到账十元']]))
  end()
  await waitFor(() => expect(spoken.mock.calls).toEqual([['到账十元'], ['到账二十元']]))
  // Only the two "notified" events count; the "message" events don't raise the number.
  expect(getStorage('jpush_badge_count')).toBe('2')

  spoken.mockClear()
  // The ids 10 and 11 come twice, but each is read once.
  for (const id of [10, 11, 10, 11]) events.emit('message', JSON.stringify({ msg_id: id, message: { text: `第${id}笔` } }))
  await waitFor(() => expect(spoken).toHaveBeenCalledTimes(2))
  const { token } = store
  store.SET_token('')
  // This message arrives while nobody is signed in, so it must stay unread even though the token
  // returns right after it.
  events.emit('message', JSON.stringify({ msg_id: 12, message: { text: '别人的' } }))
  store.SET_token(token)
  events.emit('message', JSON.stringify({ msg_id: 13, message: { text: '最后一笔' } }))
  await waitFor(() => expect(spoken.mock.calls).toEqual([['第10笔'], ['第11笔'], ['最后一笔']]))
  foreground()
  await waitFor(() => expect(getStorage('jpush_badge_count')).toBe('0'))
})

test('the app waits for the phone\'s registration id, and takes an empty one if none comes', async () => {
  expect(await pushService.getRegistrationID(2, 1)).toBe('')
  // The first answer is empty and the second isn't, so the call has to ask the phone again to get
  // "late".
  phone.registrationId.mockResolvedValueOnce('').mockResolvedValueOnce('late')
  expect(await pushService.getRegistrationID(2, 1)).toBe('late')
})
