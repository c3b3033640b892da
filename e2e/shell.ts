/** Simulates the native app around the page: Capacitor's real bridge with plug-ins from the tests. */
import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'
import { setTimeout } from 'node:timers/promises'

type System = 'android' | 'ios'
/**
 * Plug-in id, then method name. `never` lets methods with different options fit into one type,
 * which is why the call further down needs a cast.
 */
type Plugins = Record<string, Record<string, (options: never) => unknown>>
/**
 * The outer `callbackId` belongs to the call itself. The one inside `options` names the listener
 * that a removeListener call is about.
 */
interface Call { callbackId: string, pluginId: string, methodName: string, options: { eventName?: string, callbackId?: string } }
type Tell = (pluginId: string, eventName: string, event: object) => Promise<unknown>

export const userAgents: Record<System, string> = {
  android: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/130.0 Mobile Safari/537.36',
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
}

/**
 * For a plug-in method that never answers: the app's promise stays pending.
 */
export const noReply = () => new Promise(() => {})

interface Place { x: number, y: number, width: number, height: number }

/**
 * Plays each web view as a further page in the app's browser context. `views` holds the open ones
 * by id, and `boxes` collects each place they were given, in order.
 */
function openWebViews(app: Page, tell: (eventName: string, event: object) => Promise<unknown>) {
  const views = new Map<string, Page>()
  const boxes: Place[] = []

  // Reports the view's navigation to the app and returns the function that moves through its
  // history. It needs a Chromium browser, because it speaks the DevTools protocol.
  async function follow(id: string, view: Page) {
    const screen = await view.context().newCDPSession(view)
    await screen.send('Page.enable')
    /** Asks for the page's history until the browser answers, because a question can get lost while the page moves to another process. */
    async function askHistory(): Promise<{ currentIndex: number, entries: { id: number }[] }> {
      // An error gives undefined after 50 ms and silence gives it after 300 ms. Both lead to
      // another try, unless the view is closed, which counts as an empty history.
      const answer = await Promise.race([screen.send('Page.getNavigationHistory').catch(() => setTimeout(50)), setTimeout(300)])
      return answer ?? (view.isClosed() ? { currentIndex: 0, entries: [] } : askHistory())
    }
    async function tellSteps() {
      // With four entries and the third one showing, `currentIndex` is 2, so there is one step
      // before it and 4 - 2 - 1 = 1 behind it.
      const { currentIndex, entries } = await askHistory()
      // The first entry is the browser's own empty page.
      await tell('stepped', { id, before: currentIndex - 1, behind: entries.length - currentIndex - 1 })
    }
    screen.on('Page.frameNavigated', ({ frame: { parentId, url, urlFragment = '' } }) => {
      // Frames inside the page have a parent, and their navigation isn't the view's.
      if (parentId) return
      void tell('arrived', { id, url: url + urlFragment })
      void tellSteps().catch(() => {})
    })
    // Changes of the hash and pushState raise this event instead of the one above, yet they also
    // change the number of steps.
    screen.on('Page.navigatedWithinDocument', () => void tellSteps().catch(() => {}))
    return async (by: number) => {
      const { currentIndex, entries } = await askHistory()
      const entry = entries[currentIndex + by]
      // Ignores steps past either end. From index 1 a step of -1 would reach index 0, the empty
      // page.
      if (entry && currentIndex + by > 0) await screen.send('Page.navigateToHistoryEntry', { entryId: entry.id })
    }
  }
  const steps = new Map<string, (by: number) => Promise<void>>()

  const plugin = {
    async open({ id, url, script, box }: { id: string, url: string, script: string, box: Place }) {
      // `callNative` passes whatever is thrown here to the app as the error of the call.
      if (views.has(id)) throw { message: `${id} is open` }
      const view = await app.context().newPage()
      views.set(id, view)
      boxes.push(box)
      await view.setViewportSize({ width: box.width, height: box.height })
      // The origin comes from the frame that really sent the message, so the message can't claim
      // another one.
      await view.exposeBinding('cvPost', ({ frame }, message) => tell('message', { id, message, origin: new URL(frame.url()).origin }))
      // Turns a position in the view into one in the app: a touch at y 20 in a box that starts at
      // y 50 is reported as 70.
      await view.exposeFunction('cvTouch', (x: number, y: number) => tell('touch', { id, x: x + box.x, y: y + box.y }))
      // This has to precede `goto`, because an init script only runs in documents that start
      // later. The app's own script comes last in it and can already use `cvHost`.
      await view.addInitScript(`
        window.cvHost = { postMessage: message => void (typeof message === 'string' && cvPost(message)) }
        addEventListener('pointerdown', ({ clientX, clientY }) => void cvTouch(clientX, clientY), { capture: true });
        ${script}`)
      steps.set(id, await follow(id, view))
      view.on('request', (request) => {
        const url = request.url()
        if (request.isNavigationRequest() && !/^https?:/.test(url)) void tell('link', { id, url })
      })
      view.on('load', async () => {
        await tell('loaded', { id })
        await tell('title', { id, title: await view.title() })
      })
      await view.goto(url)
    },
    place: ({ box }: { box: Place }) => void boxes.push(box),
    evaluate: ({ id, script }: { id: string, script: string }) => views.get(id)?.evaluate(script),
    step: ({ id, by }: { id: string, by: number }) => steps.get(id)?.(by),
    reload: async ({ id }: { id: string }) => void await views.get(id)?.reload(),
    async close({ id }: { id: string }) {
      await views.get(id)?.close()
      views.delete(id)
    },
    // Copies the ids first, because closing a view deletes it from the map.
    closeAll: () => Promise.all([...views.keys()].map(id => plugin.close({ id }))),
    takeTouch: () => {},
  }
  return { views, boxes, plugin }
}

/**
 * Returns source text for the page, not a function. Each method written there hands its options to
 * the bridge under the plug-in's id.
 */
const writeMethods = (id: string, methods: string[]) => `{
  const plugin = Capacitor.Plugins['${id}'] = { addListener: (name, listener) => Capacitor.addListener('${id}', name, listener) }
  for (const name of ${JSON.stringify(methods)}) plugin[name] = options => Capacitor.nativePromise('${id}', name, options)
}`

/**
 * Call this before the app's page is opened, since the bridge is an init script. A plug-in from
 * the test replaces a built-in one of the same id as a whole.
 */
export async function simulateShell(app: Page, system: System, testPlugins: Plugins = {}) {
  const listeners: Call[] = []
  // Resolves after the matching listeners were called. `save` makes the bridge keep the callback
  // for the next event.
  const tell: Tell = (pluginId, eventName, data) => Promise.all(listeners
    .filter(call => call.pluginId === pluginId && call.options.eventName === eventName)
    .map(({ callbackId }) => app.evaluate(
      result => (window as unknown as { Capacitor: { fromNative: (result: object) => void } }).Capacitor.fromNative(result),
      { callbackId, pluginId, methodName: 'addListener', success: true, save: true, data }).catch(() => {}))) // the page may be gone
  const { views, boxes, plugin } = openWebViews(app, (name, event) => tell('OutsidePages', name, event))
  let isLeft = false
  const plugins: Plugins = { OutsidePages: plugin, App: { minimizeApp: () => void (isLeft = true) }, ...testPlugins }

  /** If the app doesn't listen to the back button and nobody has touched the page, Android closes the app. */
  async function pressBack() {
    const isHeard = listeners.some(({ pluginId, options }) => pluginId === 'App' && options.eventName === 'backButton')
    if (isHeard) await tell('App', 'backButton', {})
    else if (await app.evaluate(() => navigator.userActivation.hasBeenActive)) await app.goBack()
    else isLeft = true
  }

  // The bookkeeping calls return nothing, and the messenger then sends no reply. Other calls get a
  // result with their own `callbackId`, by which the bridge finds the waiting promise.
  await app.exposeFunction('callNative', async (call: Call) => {
    const { callbackId, pluginId, methodName, options } = call
    // A new document has started, so the listeners of the old one are gone.
    if (methodName === 'begin') return void listeners.splice(0)
    if (methodName === 'addListener') return void listeners.push(call)
    if (methodName === 'removeListener') {
      return void listeners.splice(listeners.findIndex(listener => listener.callbackId === options.callbackId), 1)
    }
    try {
      // Inside `try`, so an unknown plug-in or method also becomes a failed result.
      const data = await plugins[pluginId][methodName](options as never)
      return { callbackId, pluginId, methodName, success: true, data }
    } catch (error) {
      return { callbackId, pluginId, methodName, success: false, error }
    }
  })

  const messenger = `{ postMessage: call => void callNative(typeof call === 'string' ? JSON.parse(call) : call)
    .then(result => result && Capacitor.fromNative(result)) }`
  const folder = system === 'android' ? 'android/capacitor/src/main' : 'ios/Sources/Capacitor'
  // Frames inside the page are left out, as their `begin` would delete the app's listeners. The
  // order matters: the messenger has to exist before the bridge starts, and the plug-ins need the
  // finished bridge.
  await app.addInitScript(`if (window === top) {
    void callNative({ methodName: 'begin' })
    window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} }
    window.CapacitorNativeConfig = { cookiesEnabled: false, httpEnabled: false }
    ${system === 'android' ? `window.androidBridge = ${messenger}` : `window.webkit = { messageHandlers: { bridge: ${messenger} } }`}
    ${readFileSync(`node_modules/@capacitor/${folder}/assets/native-bridge.js`, 'utf8')}
    ${Object.entries(plugins).map(([id, methods]) => writeMethods(id, Object.keys(methods))).join('\n')}
  }`)
  // `isLeft` is a function, because a plain value would stay at false.
  return { views, boxes, tell, pressBack, isLeft: () => isLeft }
}
