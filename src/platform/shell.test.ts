import { readFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'

interface Call { callbackId: string, pluginId: string, methodName: string }
interface Shell { Plugins: Record<string, object>, nativePromise: (id: string, method: string, options: object) => Promise<unknown> }

/** An Android phone behind the bridge's own script; its plug-ins answer each method as the test says. */
function openShell(plugins: Record<string, Record<string, { data?: object, error?: object }>>) {
  vi.stubGlobal('navigator', Object.create(navigator, {
    userAgent: { value: 'Linux; Android 14' },
    mediaDevices: { value: { getUserMedia: async () => ({ getTracks: () => [] }) } },
  }))
  const androidBridge = {
    onmessage: (_event: { data: string }) => {},
    postMessage(text: string) {
      const { callbackId, pluginId, methodName } = JSON.parse(text) as Call
      const answer = plugins[pluginId][methodName]
      setTimeout(() => androidBridge.onmessage({ data: JSON.stringify({ callbackId, success: !answer.error, ...answer }) }))
    },
  }
  const capacitor = { Plugins: {} } as Shell
  Object.assign(window, { Capacitor: capacitor, androidBridge })
  window.eval(readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8'))
  for (const [id, methods] of Object.entries(plugins)) {
    capacitor.Plugins[id] = Object.fromEntries(Object.keys(methods).map(name =>
      [name, (options: object) => capacitor.nativePromise(id, name, options)]))
  }
}

test('what the shell\'s bridge answers and refuses is understood, and a missing plug-in for permissions locks nobody out', async () => {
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
