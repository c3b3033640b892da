/*
 * Runs the real permission and position code on imitated phones. `phone` fakes the user agent,
 * loads all modules afresh and puts scripted services in place of the system's, and the tests then
 * compare the answers, the messages shown and the permissions asked for. Each call starts with new
 * modules, but `localStorage` lives on between calls, so a refusal noted on one phone still counts
 * on the next unless a test clears it.
 */
import { waitFor } from '@testing-library/dom'
import { afterEach, expect, test, vi } from 'vitest'
import type { PermissionAnswer } from '@/platform/permissions'
import type { LocateOptions, PositionService } from '@/platform/position'

/**
 * An iPad can call itself a Macintosh, so the touch points set below are needed to tell it from a
 * Mac.
 */
const agents = {
  android: 'Linux; Android 14', ios: 'iPhone', iPad: 'Macintosh', harmony: 'OpenHarmony 5.0', miniProgram: 'iPhone miniProgram',
}
Object.assign(navigator, { maxTouchPoints: 5 })
const here = { longitude: 120.21, latitude: 30.2 }

async function phone(name: keyof typeof agents | 'browser', services: Partial<PositionService> & { answers?: PermissionAnswer[] } = {}) {
  // Platform values such as `systemAsks` are computed when a module loads. So the old modules are
  // dropped and the user agent and `Capacitor` are faked before the imports below; a static import
  // at the top would fix one platform for all tests.
  vi.resetModules()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  if (name !== 'browser') vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agents[name])
  if (name !== 'browser' && name !== 'miniProgram') vi.stubGlobal('Capacitor', {})
  const permissionUtil = await import('./permissionUtil')
  const { permissions } = await import('@/platform/permissions')
  const { position } = await import('@/platform/position')
  const dialogs = await import('@/platform/dialogs')
  // `answers` is taken out, so `given` holds only functions of the position service, which
  // override the defaults further down.
  const { answers = [], ...given } = services
  const asked: string[][] = []
  const openSettings = vi.fn(async () => {})
  permissions.replace({
    openSettings,
    async request(names) {
      asked.push(names)
      const answer = answers.shift()
      // When the scripted answers are used up, the request throws. Tests use this to play a
      // failing system.
      if (!answer) throw new Error('system failure')
      return answer
    },
  })
  // The browser keeps the real position service, so tests can work through
  // `navigator.geolocation`.
  if (name !== 'browser') position.replace({ isOn: async () => true, openSettings, locate: async () => here, ...given })
  return { ...permissionUtil, ...dialogs, asked, openSettings }
}

afterEach(() => void vi.useRealTimers())

test('after a refusal the user learns why the app asks, and after a final refusal the app offers to open the settings', async () => {
  const { requestPermission, findUserPosition, asked, modals, shownToast, openSettings } =
    await phone('android', { answers: ['granted', 'denied', 'never'] })
  expect(await requestPermission(['camera', 'record'])).toBe(true)
  // Android gets both permissions in a single request, in the order given.
  expect(asked).toEqual([['android.permission.CAMERA', 'android.permission.RECORD_AUDIO']])
  expect(await requestPermission('camera', { content: '请允许拍照' })).toBe(false)
  expect(shownToast.value).toMatchObject({ text: '请允许拍照，如要继续请重试', duration: 3000 })
  // Takes the third answer, 'never'. The offer to open the settings isn't awaited, so the search
  // has already returned false while the question is still open.
  expect(await findUserPosition()).toBe(false)
  const [{ options, answer }] = modals
  expect(options).toMatchObject({
    title: '定位权限申请',
    text: '为了根据您的位置展示信息, 我们需要申请您设备的位置权限，权限已被永久拒绝，是否前往设置开启？',
  })
  answer({ confirm: true, content: '' })
  await waitFor(() => expect(openSettings).toHaveBeenCalled())
  // No answer is left, so the request throws, which must end in false and a message rather than an
  // exception.
  expect(await requestPermission('camera')).toBe(false)
  expect(shownToast.value?.text).toBe('权限申请失败')
  // An unknown kind gives no permission names, so the result is false before the system is asked.
  expect(await requestPermission('contacts' as 'camera')).toBe(false)
})

test('on systems that ask the user by themselves the app doesn\'t ask, and a mini-program asks for each permission', async () => {
  for (const name of ['ios', 'iPad', 'harmony', 'browser'] as const) {
    const { requestPermission, asked } = await phone(name)
    expect(await requestPermission(['camera', 'writeStorage'])).toBe(true)
    expect(asked).toEqual([])
  }
  const { requestPermission, asked } = await phone('miniProgram', { answers: ['granted', 'denied'] })
  expect(await requestPermission(['record', 'camera'])).toBe(false)
  // One request per permission, where Android would send both together.
  expect(asked).toEqual([['scope.record'], ['scope.camera']])
})

test('if the location service is off, the user learns where to turn it on, and the app asks for no permission', async () => {
  for (const [name, place] of [['android', '请开启系统定位服务'], ['ios', '设置 > 隐私 >'], ['harmony', '设置 > 安全与隐私 >']] as const) {
    const { findUserPosition, modals, asked } = await phone(name, { isOn: async () => false })
    // Not awaited yet: on Android the search waits until the user has answered the message.
    const found = findUserPosition()
    await waitFor(() => expect(modals[0]?.options.text).toContain(place))
    modals[0].answer({ confirm: false, content: '' })
    expect(await found).toBe(false)
    expect(asked).toEqual([])
  }
})

test('after a refusal, pages that look for the position by themselves don\'t ask for two days, but a tap does', async () => {
  // Refusals noted by earlier tests would otherwise suppress the questions counted here.
  localStorage.clear()
  const byItself = { withoutTap: true }
  const onceRefused = await phone('android', { answers: ['denied'] })
  expect(await onceRefused.findUserPosition(byItself)).toBe(false)
  const { findUserPosition, asked } = await phone('android', { answers: ['granted', 'granted'] })
  // The new phone would grant the permission, but the refusal in `localStorage` stops the search
  // before it asks.
  expect(await findUserPosition(byItself)).toBe(false)
  expect(asked).toEqual([])
  // The tap asks despite the refusal, and the granted answer removes the note, so the search
  // without a tap works again.
  expect([await findUserPosition(), await findUserPosition(byItself)]).toEqual([here, here])

  // An iPhone asks the user itself. After a refusal, its location service counts as off.
  let on = true
  const locate = vi.fn(() => Promise.reject(new Error('no signal')))
  const iPhone = await phone('ios', { isOn: async () => on, locate })
  // Counts the messages that one search brings up. The short wait lets messages appear that the
  // search doesn't await, and answering them all leaves none for the next count.
  const countQuestions = async (search = {}) => {
    expect(await iPhone.findUserPosition(search)).toBe(false)
    await new Promise(resolve => setTimeout(resolve))
    return [...iPhone.modals].map(({ answer }) => answer({ confirm: true, content: '' })).length
  }
  expect(await countQuestions(byItself)).toBe(0)
  on = false
  // The first search explains and notes the refusal, the second keeps quiet because of it, and the
  // tap explains again.
  expect([await countQuestions(byItself), await countQuestions(byItself), await countQuestions()]).toEqual([1, 0, 1])
  // Only `Date` is faked, so the `setTimeout` in `countQuestions` still runs. The refusal is now
  // at least 48 hours old, which is no longer under the limit.
  vi.useFakeTimers({ now: Date.now() + 48 * 3600_000, toFake: ['Date'] })
  expect(await countQuestions(byItself)).toBe(1)

  localStorage.clear()
  on = true
  // Plays a user who refuses when the iPhone asks: the service is on before the search and off
  // after it. That is noted without a message, so the second search keeps quiet too.
  locate.mockImplementation(() => {
    on = false
    return Promise.reject(new Error('refused'))
  })
  expect([await countQuestions(byItself), await countQuestions(byItself)]).toEqual([0, 0])
})

test('if the phone can\'t find its position or doesn\'t answer, the app stops waiting', async () => {
  const failing = await phone('ios', { locate: () => Promise.reject(new Error('no satellite')) })
  expect(await failing.findUserPosition()).toBe(false)
  const silent = await phone('ios', { locate: () => new Promise(() => {}) })
  // The timers are faked only after the phone is set up. 23000 ms is how long `locate` waits
  // before it gives up.
  vi.useFakeTimers()
  const found = silent.findUserPosition()
  await vi.advanceTimersByTimeAsync(23000)
  expect(await found).toBe(false)
})

// Each row holds the end of the test's name, the second search and the accuracy expected in the
// end. The first position has an accuracy of 2000 m, so a second one of 15 replaces it, but one of
// 3000 doesn't.
test.each([
  ['is better', async () => 15, 15],
  ['is rougher', async () => 3000, 2000],
  ['can\'t be found', () => Promise.reject(new Error('no satellite')), 2000],
  ['never comes', () => new Promise<number>(() => {}), 2000],
])('the phone looks for a second position if the first one is too rough, and if that %s, takes the better one', async (_how, findAgain, best) => {
  const { findUserPosition } = await phone('browser')
  const toAnswer = (accuracy: number) => ({ coords: { ...here, accuracy } } as GeolocationPosition)
  const watchPosition = vi.fn((found: PositionCallback) => void findAgain().then(accuracy => found(toAnswer(accuracy)), () => {}))
  Object.assign(navigator.geolocation, { watchPosition, clearWatch() {} })
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(found => found(toAnswer(2000)))
  expect(await findUserPosition()).toMatchObject({ accuracy: 2000 })
  // An error of exactly 2000 is still within the limit, so no second search starts.
  expect(await findUserPosition({ greatestError: 2000 })).toMatchObject({ accuracy: 2000 })
  expect(watchPosition).not.toHaveBeenCalled()
  vi.useFakeTimers()
  const inBrowser = findUserPosition({ greatestError: 500 })
  // The second search gets 3 seconds. In the last row this is what ends it, and the first position
  // is returned.
  await vi.advanceTimersByTimeAsync(3000)
  expect(await inBrowser).toMatchObject({ accuracy: best })

  const shell = await phone('android', { answers: ['granted'] })
  const { position } = await import('@/platform/position')
  const locate = async ({ highAccuracy }: LocateOptions) => ({ ...here, accuracy: highAccuracy ? await findAgain() : 2000 })
  vi.stubGlobal('Capacitor', { Plugins: { Position: { isOn: async () => ({ on: true }), locate } } })
  // Removes the scripted service, so the search goes through the `Capacitor` plugin stubbed above.
  position.replace(undefined)
  const inShell = shell.findUserPosition({ greatestError: 500 })
  await vi.advanceTimersByTimeAsync(3000)
  expect(await inShell).toMatchObject({ accuracy: best })
})

test('a browser\'s position is converted for Chinese maps, but only if it is in China', async () => {
  const { findUserPosition } = await phone('browser')
  const coords = { longitude: 121.5272106, latitude: 31.1774276, accuracy: 20 }
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(found => found({ coords } as GeolocationPosition))
  const shanghai = await findUserPosition()
  // The shift is about 0.0043 degrees east and 0.0021 degrees south. Five decimals compare to
  // about a metre.
  expect(shanghai && [shanghai.longitude.toFixed(5), shanghai.latitude.toFixed(5)]).toEqual(['121.53154', '31.17530'])
  // The mocked call reads the same object again, so changing it moves the phone to France, where
  // the position must come back unchanged.
  Object.assign(coords, { longitude: 2.3522, latitude: 48.8566 })
  expect(await findUserPosition()).toEqual({ longitude: 2.3522, latitude: 48.8566, accuracy: 20 })
})
