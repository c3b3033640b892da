/** A native shell: its public bridge in the page, and plug-ins that a test plays. */
import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'

type System = 'android' | 'ios'
type Plugins = Record<string, Record<string, (options: never) => unknown>>
interface Call { callbackId: string, pluginId: string, methodName: string, options: { eventName?: string, callbackId?: string } }
type Tell = (pluginId: string, eventName: string, event: object) => Promise<unknown>

export const agents: Record<System, string> = {
  android: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/130.0 Mobile Safari/537.36',
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
}

/** What a plug-in does that never reports back. */
export const silence = () => new Promise(() => {})

/** Each web view is a page of the browser's own, with the shell's messenger and the app's script in it. */
function openWebViews(app: Page, tell: (eventName: string, event: object) => Promise<unknown>) {
  const views = new Map<string, Page>()
  const boxes: { y: number, height: number }[] = []
  const plugin = {
    async open({ id, url, script, box }: { id: string, url: string, script: string, box: typeof boxes[0] }) {
      const view = await app.context().newPage()
      views.set(id, view)
      boxes.push(box)
      await view.exposeBinding('cvPost', ({ frame }, message) => tell('message', { id, message, origin: new URL(frame.url()).origin }))
      await view.addInitScript(`window.cvHost = { postMessage: message => cvPost(message) }; ${script}`)
      let count = 0
      view.on('framenavigated', frame => void tell('arrived', { id, url: frame.url(), canBack: ++count > 1, canForward: false }))
      view.on('load', async () => {
        await tell('loaded', { id })
        await tell('title', { id, title: await view.title() })
      })
      await view.goto(url)
    },
    place: ({ box }: { box: typeof boxes[0] }) => void boxes.push(box),
    evaluate: ({ id, script }: { id: string, script: string }) => views.get(id)!.evaluate(script),
    step: async ({ id, by }: { id: string, by: number }) => void await (by < 0 ? views.get(id)!.goBack() : views.get(id)!.goForward()),
    reload: async ({ id }: { id: string }) => void await views.get(id)!.reload(),
    close: ({ id }: { id: string }) => views.get(id)!.close(),
    takeTouch: () => {},
  }
  return { views, boxes, plugin }
}

/** The native side writes these lines for each plug-in. */
const writeMethods = (id: string, methods: string[]) => `{
  const plugin = Capacitor.Plugins['${id}'] = { addListener: (name, listener) => Capacitor.addListener('${id}', name, listener) }
  for (const name of ${JSON.stringify(methods)}) plugin[name] = options => Capacitor.nativePromise('${id}', name, options)
}`

export async function giveShell(app: Page, system: System, own: Plugins = {}) {
  const listeners: Call[] = []
  const tell: Tell = (pluginId, eventName, data) => Promise.all(listeners
    .filter(call => call.pluginId === pluginId && call.options.eventName === eventName)
    .map(({ callbackId }) => app.evaluate(
      result => (window as unknown as { Capacitor: { fromNative: (result: object) => void } }).Capacitor.fromNative(result),
      { callbackId, pluginId, methodName: 'addListener', success: true, save: true, data })))
  const { views, boxes, plugin } = openWebViews(app, (name, event) => tell('OutsidePages', name, event))
  const plugins: Plugins = { OutsidePages: plugin, ...own }

  await app.exposeFunction('callNative', async (call: Call) => {
    const { callbackId, pluginId, methodName, options } = call
    if (methodName === 'addListener') return void listeners.push(call)
    if (methodName === 'removeListener') return void listeners.splice(listeners.findIndex(known => known.callbackId === options.callbackId), 1)
    try {
      const data = await plugins[pluginId][methodName](options as never)
      return { callbackId, pluginId, methodName, success: true, data }
    } catch (error) {
      return { callbackId, pluginId, methodName, success: false, error }
    }
  })

  const messenger = `{ postMessage: call => void callNative(typeof call === 'string' ? JSON.parse(call) : call)
    .then(result => result && Capacitor.fromNative(result)) }`
  const folder = system === 'android' ? 'android/capacitor/src/main' : 'ios/Sources/Capacitor'
  await app.addInitScript(`if (window === top) {
    window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} }
    window.CapacitorNativeConfig = { cookiesEnabled: false, httpEnabled: false }
    ${system === 'android' ? `window.androidBridge = ${messenger}` : `window.webkit = { messageHandlers: { bridge: ${messenger} } }`}
    ${readFileSync(`node_modules/@capacitor/${folder}/assets/native-bridge.js`, 'utf8')}
    ${Object.entries(plugins).map(([id, methods]) => writeMethods(id, Object.keys(methods))).join('\n')}
  }`)
  return { views, boxes, tell }
}
