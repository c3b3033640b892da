/*
 * Tests the bridge between the app and the web pages in its iframe, from the page's side. `say`
 * dispatches a message as if the page had sent it, a spy on the iframe's `postMessage` collects
 * the answers in `replies`, and `invoke` pairs the two by id. The user signs in once for the whole
 * run, while the site is opened afresh before each test. Tests that change the session, the
 * community or a timer therefore put it back. Map, scanner and Bluetooth are replaced with
 * scripted versions where a test needs them.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { bluetooth, type BleClientInterface } from '@/platform/bluetooth'
import { modals } from '@/platform/dialogs'
import { phoneMap, setMapScreens } from '@/platform/map'
import { push, topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { store } from '@/store'
import { confirmPayment, createPicture, openApp, page, signIn } from '~/test/app'
import { delayAnswers, origin, rewriteAnswers, sandbox } from '~/test/sandbox'

/**
 * Plays the site that isn't on the app's list, in contrast to `origin`, which is.
 */
const elsewhere = 'https://elsewhere.example'
/**
 * Looks at the top page each time, so a test that covers the site has to keep the element
 * beforehand.
 */
const frame = () => document.querySelector<HTMLIFrameElement>('.page.top iframe')!
let replies: { message: Record<string, unknown>, to: string }[] = []
/**
 * Never reset, so no two calls made through `invoke` share an id. A repeated id would be taken for
 * the same call.
 */
let count = 0

/**
 * The page's message sits inside a second `data` field. Tests choose the origin freely, so one
 * iframe can play several sites.
 */
function say(data: unknown, from = origin, sender = frame()) {
  window.dispatchEvent(new MessageEvent('message', { data: { data }, origin: from, source: sender.contentWindow }))
}

/**
 * Returns the data or the error as a plain value and never throws for a refusal, so tests compare
 * both in the same way.
 */
async function invoke(method: string, params = {}, from = origin, sender = frame()) {
  const id = `call${++count}`
  say({ v: 1, type: 'invoke', id, method, params }, from, sender)
  const reply = await waitFor(() => {
    const found = replies.find(({ message }) => message.id === id)
    expect(found).toBeTruthy()
    return found!
  })
  // An answer must be addressed to the site that asked, or another site loaded into the frame
  // meanwhile could read it.
  expect(reply.to).toBe(from)
  const { data, error } = reply.message as { data?: object, error?: { code: string, msg: string } }
  return data ?? error!
}

/**
 * Opens the site and starts collecting from zero. A newly opened page has a new window, so the spy
 * must be set again each time, and only once the iframe exists.
 */
async function openTrustedSite() {
  await openApp(`/pagesSub/webview/commonwebview?url=${encodeURIComponent(`${origin}/bridge`)}`)
  await waitFor(() => expect(frame()).toBeTruthy())
  replies = []
  vi.spyOn(frame().contentWindow!, 'postMessage').mockImplementation(((message: Record<string, unknown>, to: string) =>
    void replies.push({ message, to })) as typeof window.postMessage)
}

beforeAll(async () => {
  await signIn()
  await openApp()
})
beforeEach(openTrustedSite)

// The origin `${origin}.example` begins like the listed one, so comparing only the start of the
// address would let it through. The calls from `origin` without parameters get past the site check
// and fail later, on what they lack.
test.each([
  ['bridge.handshake', elsewhere, { ok: true, platform: 'app', appCode: 'wlm' }],
  ['user.getInfo', elsewhere, { code: 'NO_AUTH', msg: '当前页面不在可信域名白名单' }],
  ['user.getInfo', `${origin}.example`, { code: 'NO_AUTH', msg: '当前页面不在可信域名白名单' }],
  ['user.getInfo', origin, { nickName: '王晓梅', phonenumber: '138****0001' }],
  ['pay.allinpay', elsewhere, { code: 'NO_AUTH', msg: '当前页面不在可信域名白名单' }],
  ['pay.allinpay', origin, { code: 'INTERNAL', msg: '缺少支付金额或支付参数' }],
  ['pay.native', origin, { code: 'NOT_SUPPORTED', msg: '不支持的能力: pay.native' }],
  ['file.upload', origin, { code: 'INVALID_PARAMS', msg: '缺少 filePath' }],
  ['media.saveImage', origin, { code: 'INVALID_PARAMS', msg: '缺少 image' }],
  ['location.open', origin, { code: 'INVALID_PARAMS', msg: '缺少 latitude/longitude' }],
  ['sso.getTicket', origin, { code: 'INVALID_PARAMS', msg: '缺少 appId' }],
])('a call of %s from %s gets the answer %j', async (method, from, answer) => {
  expect(await invoke(method, {}, from)).toMatchObject(answer)
})

test('a position that doesn\'t exist is refused, because the map would freeze there', async () => {
  // Each position breaks one rule: a longitude far out of range, a latitude just above 90 and sent
  // as a string, and a longitude that isn't a number.
  for (const position of [{ longitude: 1e15, latitude: 30 }, { longitude: 120, latitude: '91' }, { longitude: '东', latitude: 30 }]) {
    expect(await invoke('location.open', position)).toMatchObject({ code: 'INVALID_PARAMS' })
  }
})

test('a site reads why the map didn\'t open, a number wasn\'t called or a picture wasn\'t saved', async () => {
  // Without a ready map, the app has to load the map screens, and that loading is made to fail.
  phoneMap.replace(undefined)
  setMapScreens(() => Promise.reject(new Error('no network')))
  expect(await invoke('location.open', { longitude: 120, latitude: 30 })).toEqual({ code: 'INTERNAL', msg: '打开地图失败' })
  expect(await invoke('device.makePhoneCall', { phoneNumber: '*21*13900000000#' })).toEqual({ code: 'INTERNAL', msg: '拨号失败' })
  expect(await invoke('media.saveImage', { image: `${origin}/oss/nowhere.png` }))
    .toEqual({ code: 'INTERNAL', msg: 'download image failed: 404' })
})

test('a site gets its answer when the map opens, and no map opens after the user has left the site', async () => {
  // `openPlace` never settles, so the answer below shows that the site isn't kept waiting until
  // the map closes.
  const map = { openPlace: vi.fn(() => new Promise(() => {})), choosePlace: async () => undefined }
  phoneMap.replace(map)
  expect(await invoke('location.open', { longitude: 120, latitude: 30 })).toEqual({ success: true })

  // Will hold the `resolve` of the pending load, so the test decides when the map arrives. It is
  // set only when `load` runs, which is why the test waits for that call first.
  let arrive = (_map: typeof map) => {}
  const load = vi.fn(() => new Promise<typeof map>(resolve => (arrive = resolve)))
  phoneMap.replace(undefined)
  setMapScreens(load)
  const late = invoke('location.open', { longitude: 120, latitude: 30 })
  await waitFor(() => expect(load).toHaveBeenCalledOnce())
  // The user leaves while the map is still loading.
  await push('/pagesSub/mime/about')
  arrive(map)
  expect(await late).toMatchObject({ code: 'NO_AUTH' })
  // The single call is the one from the first half of the test, so the late map opened nothing.
  expect(map.openPlace).toHaveBeenCalledOnce()
})

test('the payment keypad closes when its page opens another site, and a covered page can\'t control the app', async () => {
  // Not awaited, because the answer comes only when the keypad closes.
  const paying = invoke('pay.verifyPassword', { amount: 1 })
  await waitFor(() => page().getByLabelText('数字键盘'))
  // A `hello` from another origin in the same iframe means that the frame now shows another site.
  say({ type: 'hello' }, elsewhere)
  expect(await paying).toEqual({ code: 'CANCELLED', msg: '已取消支付密码验证' })

  // Brings the listed site back, so that the refusals below are due to the covered page and not to
  // the origin.
  say({ type: 'hello' })
  const covered = frame()
  await push('/pagesSub/mime/about')
  for (const method of ['webview.close', 'webview.back', 'device.makePhoneCall', 'pay.resetPassword'])
    expect(await invoke(method, {}, origin, covered)).toMatchObject({ code: 'NO_AUTH', msg: '当前页面不在前台' })
  // `webview.close` and `webview.back` would have changed the top page if they had run.
  expect(topPage()!.path).toBe('pagesSub/mime/about')
})

test('if a picture never loads, other pictures can be saved after a time limit', async () => {
  // Only the 20-second timer is shortened, to half a second. Other timers keep their time, and the
  // real function is kept because the spy would otherwise call itself.
  const start = setTimeout
  const time = vi.spyOn(globalThis, 'setTimeout').mockImplementation(((run: () => void, ms: number, ...args: []) =>
    start(run, ms === 20000 ? 500 : ms, ...args)) as typeof setTimeout)
  sandbox.get('/silent', () => new Promise(() => {}))
  const saving = invoke('media.saveImage', { image: `${origin}/app-api/silent` }, elsewhere)
  // Repeats until the first save has begun. The two calls come from different sites, so the limit
  // of one save at a time holds across sites.
  await waitFor(async () => expect(await invoke('media.saveImage', { image: 'x' })).toMatchObject({ code: 'BUSY' }))
  expect(await saving).toMatchObject({ code: 'INTERNAL' })
  time.mockRestore()
  // The error is now about the picture and no longer BUSY, so the lock has been released.
  expect(await invoke('media.saveImage', { image: 'x' })).toMatchObject({ msg: '无法读取图片' })
})

test('a page soon gets the community, even if the server doesn\'t answer', async () => {
  // Kept so that it can be put back at the end, because later tests use the same store.
  const { currentHouse } = store
  store.SET_currentCommunity({ id: '101', communityName: '江畔云庭', addressLongitude: '120.21', addressLatitude: '30.2' })
  // Holds the server's answer back until `letThrough` is called, so the reply has to come from the
  // data set above.
  const letThrough = delayAnswers('/selectUserCommunityList')
  const begun = performance.now()
  expect(await invoke('community.getCurrent')).toMatchObject({
    community: { communityId: '101', addressLongitude: '120.21', addressLatitude: '30.2' },
  })
  expect(performance.now() - begun).toBeLessThan(10_000)
  letThrough()
  store.SET_currentHouse(currentHouse)
})

test('an untrusted site gets the community, but no user data, no address or file of another site, and no protected page', async () => {
  const { community } = await invoke('community.getCurrent', {}, elsewhere) as { community: object }
  expect(community).toMatchObject({ communityId: '101', communityName: '江畔云庭' })
  // Matches the user's name, the start of the phone number, and words and field names that belong
  // to a house.
  const userData = /王晓梅|1380000|幢|doorNumber|houseId|userId/
  expect(JSON.stringify(community)).not.toMatch(userData)
  // Adds a `merchantNo` to each community to show that the listed site receives it. Even that site
  // gets no user data with the community.
  const restoreAnswers = rewriteAnswers('/selectUserCommunityList', area =>
    ({ ...area, communityInfoList: area.communityInfoList.map((place: object) => ({ ...place, merchantNo: 'M1' })) }))
  const trusted = await invoke('community.getCurrent') as { community: object }
  restoreAnswers()
  expect(trusted.community).toMatchObject({ communityId: '101', communityName: '江畔云庭', merchantNo: 'M1' })
  expect(JSON.stringify(trusted.community)).not.toMatch(userData)

  expect(await invoke('webview.getState')).toMatchObject({ url: expect.stringContaining('/bridge') })
  expect(await invoke('webview.getState', {}, elsewhere)).toMatchObject({ url: '' })

  // No file dialog can open here, so the click itself puts a picture into the input and reports
  // the change. It has to be a `function`, because `this` is the input.
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    Object.defineProperty(this, 'files', { value: [createPicture('a.png')] })
    this.dispatchEvent(new Event('change'))
  })
  const { tempFilePaths: [image] } = await invoke('media.chooseImage') as { tempFilePaths: string[] }
  click.mockRestore()
  // The path belongs to the site that chose the picture. For another site it counts as invalid.
  expect(await invoke('file.upload', { filePath: image }, elsewhere)).toMatchObject({ code: 'INVALID_PARAMS' })

  // The second address is the first one written with a hash and a doubled slash, which must not
  // get it past the check.
  for (const page of [
    '/pagesSub/tvr/login?params=1', '#//pagesSub/tvr/login?params=1', '/pagesSub/pay/mpPayBridge?action=requestPayment', '/pagesSub/login/login',
  ])
    expect(await invoke('route.openNative', { page }, elsewhere)).toMatchObject({ code: 'NO_AUTH' })
  expect(topPage()!.path).toBe('pagesSub/webview/commonwebview')
})

// Both sites send the same address with `id` and `remark`. From the site that isn't listed, only
// `id` reaches the page.
test.each([
  [elsewhere, { id: '1' }], [origin, { id: '1', remark: '请尽快' }],
])('when a site %s opens a page of the app, that page gets the parameters %j', async (from, query) => {
  say({ v: 1, type: 'invoke', id: 'open', method: 'route.openNative', params: { page: '/pagesSub/mime/about?id=1&remark=请尽快' } }, from)
  await waitFor(() => expect([topPage()!.path, topPage()!.query]).toEqual(['pagesSub/mime/about', query]))
})

test('an untrusted site gets the position only if the user allows it, and after a "yes" the app doesn\'t ask again', async () => {
  const refused = { code: 'NO_PERMISSION', msg: '定位失败或未授权' }
  const answer = async (text: string) => {
    await waitFor(() => page().getByText('elsewhere.example 想获取您的当前位置'))
    page().getByText(text).click()
  }
  // Two calls at once, but only one click follows, so a single answer has to settle both.
  const both = Promise.all([invoke('location.get', {}, elsewhere), invoke('location.get', {}, elsewhere)])
  await answer('不允许')
  expect(await both).toEqual([refused, refused])
  // Nobody clicks here, so this call has to be refused without waiting for the user.
  expect(await invoke('location.get', {}, elsewhere)).toEqual(refused)
  expect(await invoke('location.get')).toHaveProperty('latitude')

  const asked = invoke('location.get', {}, elsewhere)
  // `answer` waits for the question, so the earlier "no" must not block it for good.
  await answer('允许')
  expect(await asked).toHaveProperty('latitude')
  // The "yes" has to outlast the page: after reopening, no click follows.
  await openTrustedSite()
  expect(await invoke('location.get', {}, elsewhere)).toHaveProperty('latitude')
})

test('after too many or too long messages, the app ignores a page for a moment, but a large picture is allowed', async () => {
  // All messages go out in one go, before the app can answer between them. This `count` is local
  // and leaves the one used for ids alone.
  for (let count = 0; count < 5000; count++) say({ v: 1, type: 'invoke', id: `flood${count}`, method: 'bridge.handshake' }, elsewhere)
  // The pause lets the moment of silence pass. The next call must be answered again, although it
  // carries ten million characters of picture data.
  await new Promise(resolve => setTimeout(resolve, 1000))
  expect(replies.length).toBeLessThan(1000)
  expect(await invoke('bridge.handshake', { image: 'A'.repeat(1e7) }, elsewhere)).toMatchObject({ ok: true })

  const { length } = replies
  // One million characters are fewer than in the picture above, yet as the text of a dialog they
  // are too many.
  say({ v: 1, type: 'invoke', id: 'book', method: 'ui.showModal', params: { content: '长'.repeat(1e6) } }, elsewhere)
  // This message is short, but it follows directly on the long one and must go unanswered too.
  say({ v: 1, type: 'invoke', id: 'next', method: 'bridge.handshake' }, elsewhere)
  // Silence can't be waited for, so the test allows a fixed time in which a wrong answer would
  // show up.
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(replies).toHaveLength(length)
})

test('a page chooses the key under which its payment is stored, but can\'t overwrite other data on the phone', async () => {
  // The page picks the name of the entry that holds the session, so a direct write would replace
  // this value.
  const session = localStorage.getItem('App-Token')
  say({
    v: 1, type: 'invoke', id: 'pay', method: 'pay.allinpay',
    params: { amount: 1, pendingStorageKey: 'App-Token', paymentParams: { reqsn: '1' } },
  })
  await confirmPayment()
  // The chosen key ends up as a part of a longer name inside the `payments` entry, together with
  // the site's origin.
  await waitFor(() => expect(localStorage.getItem('payments')).toContain(`"bridge:${origin}:App-Token:"`))
  expect(localStorage.getItem('App-Token')).toBe(session)
})

test('without a session, a page can call only public methods and open only public pages', async () => {
  // Sign-in happens only once for all tests, so the token is put back further down.
  const { token } = store
  store.SET_token('')
  expect(await invoke('user.getInfo')).toEqual({ code: 'NO_AUTH', msg: '请先登录' })
  expect(await invoke('route.openNative', { page: '/pagesSub/mime/wallet/wallet' })).toEqual({ code: 'NO_AUTH', msg: '请先登录' })
  expect(await invoke('app.getEnv')).toMatchObject({ platform: 'app' })
  expect(await invoke('route.openNative', { page: '/pagesSub/login/login' })).toMatchObject({ success: true })
  store.SET_token(token)
  // The login page covers the site, and a covered page can't open pages, so the site is opened
  // again.
  await openTrustedSite()
  // This page is reached by switching tabs, which the answer reports as its `mode`.
  expect(await invoke('route.openNative', { page: '/pages/car/order' })).toEqual({
    success: true, page: '/pages/car/order', mode: 'switchTab',
  })
  await waitFor(() => expect(topPage()!.path).toBe('pages/car/order'))
})

test('a repeated call runs only once, the whole app runs only one scan at a time, and the page gets one answer', async () => {
  // Keeps the scan open until the test calls `end`, so the other calls arrive while it runs.
  let end = (_code: { result: string, scanType: string }) => {}
  const scan = vi.fn(() => new Promise<{ result: string, scanType: string }>(resolve => (end = resolve)))
  scanner.replace({ scan })
  // Both messages carry the same id, which marks the second as a repetition. `invoke` uses a new
  // id, so its call counts as a second scan and is refused.
  const call = { v: 1, type: 'invoke', id: 'twice', method: 'media.scanCode', params: {} }
  say(call)
  say(call)
  await waitFor(() => expect(scan).toHaveBeenCalledOnce())
  expect(await invoke('media.scanCode')).toMatchObject({ code: 'BUSY' })
  end({ result: '码', scanType: 'QR_CODE' })
  await waitFor(() => expect(replies.filter(({ message }) => message.id === 'twice')).toHaveLength(1))
})

test('older pages get answers in their own format, and have to follow the same rules', async () => {
  scanner.replace({ scan: async () => ({ result: '码', scanType: 'QR_CODE' }) })
  // The older format has no version, type or id. The answer adds 'Result' to the action and
  // returns the `requestId`.
  say({ action: 'mall.scanCode', requestId: 7 })
  await waitFor(() => expect(replies.at(-1)?.message).toEqual({
    type: 'legacy', reply: { action: 'mall.scanCodeResult', requestId: 7, success: true, result: '码' },
  }))
  const { token } = store
  store.SET_token('')
  // Without a session, this older message must not open the page either.
  say({ action: 'openNativePage', params: { page: '/mime/setting' } })
  // No reply can be awaited here, so the test gives a wrong navigation some time to happen.
  await new Promise(resolve => setTimeout(resolve, 100))
  expect(topPage()!.path).toBe('pagesSub/webview/commonwebview')
  store.SET_token(token)
  // The same message works once the session is back. The short path leads to the page under
  // `pagesSub`.
  say({ action: 'openNativePage', params: { page: '/mime/setting' } })
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/mime/setting'))
  expect(modals).toEqual([])
})

/**
 * The radio reports these long ids, while the tests also use short ones such as 'FFF0' to check
 * that both forms match.
 */
const [service, other] = ['0000fff0-0000-1000-8000-00805f9b34fb', '0000180f-0000-1000-8000-00805f9b34fb']
const [writable, notifying] = ['0000fff1-0000-1000-8000-00805f9b34fb', '0000fff2-0000-1000-8000-00805f9b34fb']
/**
 * Returns the payloads of one kind of event in the order in which the page got them.
 */
const events = (name: string) => replies.flatMap(({ message }) => message.event === name ? [message.data] : [])

/**
 * Replaces the Bluetooth client with a scripted scale and returns the same object, so a test can
 * trigger events through `weigh` and `drop` and look up what was written.
 */
function scriptScale() {
  const can = (properties: object) => ({ properties, descriptors: [] })
  /** An iPhone connects only to devices that it has found or that `getDevices` has returned since the app started. */
  const known = new Set<string>()
  const scale = {
    // These two do nothing until `connect` and `startNotifications` put the app's callbacks in
    // their place.
    drop: () => {},
    weigh: (_value: DataView) => {},
    written: [] as number[][],
    initialize: vi.fn(async () => {}),
    isEnabled: async () => true,
    startEnabledNotifications: async () => {},
    requestLEScan: vi.fn(async (_options: object, found: (result: object) => void) => {
      known.add('scale')
      // The scale is reported twice with a changing signal, so the tests can check that the list
      // keeps one entry with the latest value.
      for (const rssi of [-70, -50]) found({ device: { deviceId: 'scale', name: '体重秤' }, rssi })
      // A device without a name, which a scan leaves out unless the page asks for such devices.
      found({ device: { deviceId: 'nameless' } })
    }),
    stopLEScan: async () => {},
    getDevices: async (ids: string[]) => ids.forEach(id => known.add(id)),
    connect: vi.fn(async (id: string, dropped: () => void) => {
      if (!known.has(id)) throw new Error('Device not found.')
      scale.drop = dropped
    }),
    disconnect: vi.fn(async (_id: string) => scale.drop()),
    // Two services can notify, so there is more than one pair to choose from. Only the first can
    // also be written to.
    getServices: async () => [
      {
        uuid: service,
        characteristics: [{ uuid: writable, ...can({ writeWithoutResponse: true }) }, { uuid: notifying, ...can({ notify: true }) }],
      },
      { uuid: other, characteristics: [{ uuid: '00002a19-0000-1000-8000-00805f9b34fb', ...can({ read: true, notify: true }) }] },
    ],
    startNotifications: vi.fn(async (_id: string, _service: string, _from: string, onValue: (value: DataView) => void) => {
      scale.weigh = onValue
    }),
    stopNotifications: vi.fn(async () => {}),
    writeWithoutResponse: vi.fn(async (_id: string, _service: string, _to: string, value: DataView) =>
      void scale.written.push([...new Uint8Array(value.buffer)])),
    readRssi: async () => -48,
  }
  // The cast is needed because only the methods that the tests reach are scripted.
  bluetooth.replace(scale as unknown as BleClientInterface)
  return scale
}

test('a trusted page finds a scale, gets its values, writes to it and disconnects it', async () => {
  const scale = scriptScale()
  expect(await invoke('ble.scanDevices', {}, elsewhere)).toMatchObject({ code: 'NO_AUTH' })
  // The app raises 300 ms to a full second, and the call stays open while the next lines run.
  const scanning = invoke('ble.scanDevices', { scanTime: 300 })
  // Three results came in, but the nameless one causes no event.
  await waitFor(() => expect(events('ble.deviceFound')).toHaveLength(2))
  expect(await invoke('ble.stopScan')).toMatchObject({ devices: [{ deviceId: 'scale', rssi: -50 }] })
  expect(await scanning).toMatchObject({ devices: [{ deviceId: 'scale', name: '体重秤', rssi: -50 }] })
  // Finding a device doesn't connect it.
  expect(await invoke('ble.writeData', { data: [1] })).toEqual({ code: 'INTERNAL', msg: 'BLE 设备未连接' })

  expect(await invoke('ble.connectDevice', { deviceId: 'scale', uuidIndex: 5 })).toMatchObject({ msg: 'uuidIndex 超出可用 UUID 组合范围' })
  // The radio had connected before the index turned out to be out of range, so that link has to be
  // closed again.
  expect(scale.disconnect).toHaveBeenCalledOnce()
  expect(await invoke('ble.connectDevice', { deviceId: 'scale', serviceId: 'FFF0' }))
    .toMatchObject({ connected: true, selected: { serviceId: service, notifyId: notifying, writeId: writable } })

  expect(await invoke('ble.subscribeDevice')).toMatchObject({ success: true, characteristicId: notifying })
  // The same pair in short form and mixed case is recognised as the existing subscription.
  expect(await invoke('ble.subscribeDevice', { serviceId: 'fff0', notifyId: 'FFF2' })).toMatchObject({ reused: true })
  // Index 1 selects another pair, which is refused while the first is subscribed.
  expect(await invoke('ble.subscribeDevice', { uuidIndex: 1 })).toMatchObject({ code: 'BUSY' })
  scale.weigh(new DataView(Uint8Array.of(10, 255).buffer))
  expect(events('ble.data')).toMatchObject([{ deviceId: 'scale', bytes: [10, 255], valueHex: '0AFF' }])

  // One value above 255, one fraction, one odd number of hex digits, and no data at all.
  for (const refused of [{ data: [256] }, { data: [1.5] }, { hexStrData: '0a1' }, {}])
    expect(await invoke('ble.writeData', refused)).toMatchObject({ code: 'INVALID_PARAMS' })
  await invoke('ble.writeData', { writeId: writable, serviceId: service, hexStrData: '0a 1b' })
  // 21 bytes with `packet` make one packet of 20 and one of 1. The strings also show that '7' is
  // accepted as the number 7.
  await invoke('ble.writeData', { writeId: writable, serviceId: service, data: Array(21).fill('7'), packet: true })
  expect(scale.written).toEqual([[10, 27], Array(20).fill(7), [7]])

  expect(await invoke('ble.disconnectDevice')).toMatchObject({ confirmed: true, deviceId: 'scale' })
  // The test never unsubscribes, so this call comes from disconnecting.
  expect(scale.stopNotifications).toHaveBeenCalledOnce()
  expect(events('ble.connectionStateChange').at(-1)).toMatchObject({ connected: false, message: '已断开' })

  say({ type: 'hello' }, elsewhere)
  // The listed site asks again after another site was in the frame, and what it found earlier is
  // gone.
  expect(await invoke('ble.stopScan')).toEqual({ success: true, devices: [] })
})

test('a second device takes the place of the first one, and its values arrive', async () => {
  const scale = scriptScale()
  // No scan comes first, so `connect` works only if the app has asked `getDevices` for this id.
  await invoke('ble.connectDevice', { deviceId: 'watch' })
  await invoke('ble.subscribeDevice')
  expect(await invoke('ble.connectDevice', { deviceId: 'scale' })).toMatchObject({ connected: true, deviceId: 'scale' })
  expect(scale.disconnect.mock.calls).toEqual([['watch']])
  // The first device must be reported as gone before the second is reported as connected.
  expect(events('ble.connectionStateChange')).toMatchObject([
    { deviceId: 'watch', connected: true }, { deviceId: 'watch', connected: false }, { deviceId: 'scale', connected: true },
  ])
  // The watch's subscription must not count any more, or this call would be answered with BUSY.
  await invoke('ble.subscribeDevice')
  expect(scale.startNotifications.mock.calls.map(([id]) => id)).toEqual(['watch', 'scale'])
})

test('no call waits for ever for a device, and if the connection breaks off, the app connects again', async () => {
  const scale = scriptScale()
  // Connecting once and disconnecting leaves the scale as the last device, which
  // `ble.restoreLastDevice` needs.
  await invoke('ble.connectDevice', { deviceId: 'scale' })
  await invoke('ble.disconnectDevice')
  // Only the next attempt hangs. Later ones use the normal script again.
  scale.connect.mockImplementationOnce(() => new Promise(() => {}))
  const waiting = invoke('ble.connectDevice', { deviceId: 'scale' })
  await waitFor(() => expect(scale.connect).toHaveBeenCalledTimes(2))
  expect(await invoke('ble.restoreLastDevice')).toMatchObject({ code: 'BUSY' })
  // Disconnecting also has to end an attempt that is still waiting, and its caller gets CANCELLED.
  await invoke('ble.disconnectDevice')
  expect(await waiting).toMatchObject({ code: 'CANCELLED', msg: 'BLE 连接已取消' })

  // A short interval keeps the retries below from slowing the test.
  expect(await invoke('ble.restoreLastDevice', { reconnectInterval: 10 })).toMatchObject({ connected: true, deviceId: 'scale' })
  // The first attempt to reconnect fails, so the connection comes back only if the app tries
  // again.
  scale.connect.mockRejectedValueOnce(new Error('out of reach'))
  scale.drop()
  // There is no wait before this check: the loss has to be reported at once, not after the retry.
  expect(events('ble.connectionStateChange').at(-1)).toMatchObject({ connected: false })
  await waitFor(() => expect(events('ble.connectionStateChange').at(-1)).toMatchObject({ connected: true }))
  expect(await invoke('ble.getConnectionState')).toMatchObject({ connected: true, connecting: false, deviceId: 'scale' })
  // No ids are passed, so the selected pair must be usable after the reconnection.
  expect(await invoke('ble.writeData', { data: [1] })).toMatchObject({ success: true, characteristicId: writable })

  say({ type: 'hello' }) // the page still belongs to the same site
  expect(await invoke('ble.getConnectionState')).toMatchObject({ connected: true })
  say({ type: 'hello' }, elsewhere)
  // Ending the connection takes a moment after the site has changed, so the state is asked for
  // repeatedly.
  await waitFor(async () => expect(await invoke('ble.getConnectionState')).toMatchObject({ connected: false, initialized: false }))
})
