/*
 * Runs the platform modules against Capacitor's own Android bridge script, with a scripted native
 * side. Each test first calls `openShell` with a table of plug-in answers, and imports the modules
 * only afterwards, because `system` reads the user agent and looks for `Capacitor` while it loads.
 * A call then travels from the module through the bridge script to `postMessage`, and its answer
 * returns through `onmessage`.
 */
import { readFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'

interface Call { callbackId: string, pluginId: string, methodName: string, options: object }
interface Shell { Plugins: Record<string, object>, nativePromise: (id: string, method: string, options: object) => Promise<unknown> }

/**
 * The table maps plug-in to method to answer, and `silent` means that no answer ever comes. The
 * returned array keeps growing while the test runs.
 */
function openShell(plugins: Record<string, Record<string, { data?: object, error?: object } | 'silent'>>) {
  // The user agent makes `os` Android, and the rest of `navigator` is inherited from the real one.
  vi.stubGlobal('navigator', Object.create(navigator, {
    userAgent: { value: 'Linux; Android 14' },
    mediaDevices: { value: { getUserMedia: async () => ({ getTracks: () => [] }) } },
  }))
  const calls: Call[] = []
  const androidBridge = {
    onmessage: (_event: { data: string }) => {},
    postMessage(text: string) {
      const call = JSON.parse(text) as Call
      const { callbackId, pluginId, methodName } = call
      // Recorded before the answer is chosen, so silent calls are in the list too.
      calls.push(call)
      const answer = plugins[pluginId][methodName]
      // The timer lets the bridge finish sending before the answer arrives. `{ data: { success:
      // true } }` becomes `{ callbackId, success: true, data: { success: true } }`, while an entry
      // with `error` gets `success: false`.
      if (answer !== 'silent') setTimeout(() => androidBridge.onmessage({ data: JSON.stringify({ callbackId, success: !answer.error, ...answer }) }))
    },
  }
  const capacitor = { Plugins: {} } as Shell
  // Both globals must exist before the script runs. It adds `nativePromise` to this same object,
  // and the methods below need that.
  Object.assign(window, { Capacitor: capacitor, androidBridge })
  window.eval(readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8'))
  for (const [id, methods] of Object.entries(plugins)) {
    // Only what the table lists exists, so a module finds any other plug-in undefined, as in a
    // shell that lacks it.
    capacitor.Plugins[id] = Object.fromEntries(Object.keys(methods).map(name =>
      [name, (options: object) => capacitor.nativePromise(id, name, options)]))
  }
  return calls
}

// `host`, `os` and chosen services are kept inside their modules. Without the reset, a test would
// go on with the shell of the one before.
beforeEach(() => void vi.resetModules())

test('the app understands the answers and failures of plug-ins, and works without the plug-in for permissions', async () => {
  // A cancelled share must be recognisable by `cancel` in `errMsg`, whereas any other failure
  // keeps the plug-in's message.
  openShell({
    'Wechat': { share: { error: { message: '用户取消', code: '-2' } }, launchMiniProgram: { error: { message: 'no network' } } },
    'AllinpayCloudPayPlugin-AllinpayCloudPayModule': { pay: { data: { success: true } } },
  })
  const wechat = await (await import('./wechat')).wechat()
  await expect(wechat.share({} as never)).rejects.toMatchObject({ errMsg: expect.stringContaining('cancel') })
  await expect(wechat.launchMiniProgram({ type: 0 })).rejects.toMatchObject({ errMsg: 'no network', message: 'no network' })
  expect(await (await (await import('./cloudPay')).cloudPay()).pay({})).toEqual({ success: true })
  const { requestPermission } = await import('@/utils/permissionUtil')
  expect(await requestPermission(['record', 'camera', 'readStorage'])).toBe(true)
})

test('a link can open a payment app, but it can\'t dial a command to the phone network or open a file', async () => {
  openShell({ AppLauncher: { openUrl: { data: { completed: true } } } })
  const { openLink } = await import('./appLinks')
  const { shownToast } = await import('./dialogs')
  // `%23` is an encoded `#`, so the first two links carry the same dial command, the second one
  // hidden in an intent with the scheme `tel`. `undefined` means that no toast may appear.
  for (const [link, problem] of [
    ['tel:*21*13900000000%23', '该号码无法拨打'],
    ['intent:*21*13900000000%23#Intent;scheme=tel;end', '该号码无法拨打'],
    ['intent:///data/user/0/x#Intent;scheme=file;end', '打开链接失败'],
    ['intent://pay#Intent;scheme=alipays;end', undefined],
  ]) {
    // The toast is shared by all rounds, so one left from the previous link would spoil the result
    // of the next.
    shownToast.value = undefined
    await openLink(link!)
    // The link is compared too, so that a failure shows which one it was.
    expect([link, shownToast.value]).toEqual([link, problem && expect.objectContaining({ text: problem })])
  }
})

test('if a picture\'s server doesn\'t let the app read it, the phone itself downloads the picture', async () => {
  const calls = openShell({ Media: { getAlbums: { data: { albums: [{ name: 'Welmo', identifier: '1' }] } }, savePhoto: { data: {} } } })
  const { savePicture } = await import('./album')
  expect(await savePicture('https://a.example/1.png', '1.png')).toBe(true)
  // The name loses its ending, `1.png` to `1`, and the album's identifier is the one that
  // `getAlbums` gave for Welmo.
  expect(calls.at(-1)!.options).toEqual({ path: 'https://a.example/1.png', fileName: '1', albumIdentifier: '1' })
})

test('if the shell never answers, its buttons work again and other sites open, but no time limit ends a stay on the shell\'s screens', async () => {
  openShell({ CarrierLogin: { preLogin: 'silent', login: 'silent' }, AppUpdate: { check: 'silent' }, OutsidePages: { closeAll: 'silent' } })
  const { preLogin, login } = await (await import('./carrierLogin')).carrierLogin()
  const { check } = await (await import('./appUpdate')).appUpdate()
  const { outsidePages } = await import('./outsidePage')
  // The imports above finish in real time. From here on, time limits run only when the test
  // advances the clock.
  vi.useFakeTimers()
  const sites = outsidePages()
  const ended: unknown[] = []
  // Failures are collected in the order in which they happen, and catching them here keeps them
  // from being reported as unhandled.
  for (const call of [preLogin(), login({} as never), check()]) call.catch(failure => ended.push(failure))
  await vi.advanceTimersByTimeAsync(600_000)
  expect(await sites).toBeTruthy()
  // Ten minutes end just one of the three calls. The other two fail only after the user touches
  // the page again, within a second.
  expect(ended).toEqual([{ code: 30005 }])
  window.dispatchEvent(new Event('pointerdown'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(ended.slice(1)).toEqual([{ code: 30006 }, new Error('检查更新失败，请稍后重试')])
})
