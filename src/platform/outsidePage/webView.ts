import { shallowReactive } from 'vue'
import { openLink } from '../appLinks'
import type { Box, WebViewPlugin } from '../contract'
import type { OpenOutsidePage } from '.'
import { createRateLimit, titleOf, unwrap } from './messages'
import { originOf } from './originOf'
import { createBackHistory } from './backHistory'

const readBridgeScript = async () => (await fetch(new URL('static/bridge/cv-bridge-sdk.js', document.baseURI))).text()

/** A page without the bridge script can send a message by writing it into the page's title. */
const titleMessage = /^(?:CV|WLM)_BRIDGE::(.*)$/s

/** `getBoundingClientRect` would be wrong while the page slides in. */
function boxOf(place: HTMLElement): Box {
  const box = { x: 0, y: 0, width: place.offsetWidth, height: place.offsetHeight }
  for (let part: HTMLElement | null = place; part; part = part.offsetParent as HTMLElement | null) {
    box.x += part.offsetLeft
    box.y += part.offsetTop
  }
  return box
}

function letThrough(place: HTMLElement) {
  for (let part: HTMLElement | null = place; part; part = part.parentElement) part.style.background = 'none'
}

let count = 0

export const openWebView = (plugin: WebViewPlugin): OpenOutsidePage => (place, { url, trusted = false, microphone = false }, events) => {
  const id = `outside${++count}`
  const steps = shallowReactive({ canBack: false, canForward: false })
  const backHistory = createBackHistory()
  /** A site may open one app without a touch, as payment pages do. Each further app needs a touch. */
  let mayLink = true
  let origin = originOf(url)

  const listening: ReturnType<typeof plugin.addListener>[] = []
  const on: typeof plugin.addListener = (name, listener) => {
    const added = plugin.addListener(name, event => void (event.id === id && listener(event)))
    listening.push(added)
    return added
  }
  on('arrived', ({ url }) => {
    origin = originOf(url)
    events.documentChanged(origin)
  })
  on('stepped', ({ before, behind }) => {
    backHistory.arrive(before)
    Object.assign(steps, { canBack: backHistory.canGoBack(), canForward: behind > 0 })
  })
  on('link', ({ url }) => {
    if (!mayLink || getComputedStyle(place).visibility !== 'visible') return
    mayLink = false
    void openLink(url)
  })
  on('loaded', events.loaded)
  const limitRate = createRateLimit()
  function handleMessage(content: unknown, origin: string) {
    const message = limitRate(() => unwrap(content))
    if (message !== undefined) events.message(message, origin)
  }
  on('message', event => handleMessage(event.message, origin && event.origin))
  on('title', ({ title }) => {
    const [, message] = titleMessage.exec(title) ?? []
    if (message === undefined) events.title(titleOf(title))
    else handleMessage(message, origin)
  })
  on('touch', ({ x, y }) => {
    const isTaken = document.elementFromPoint(x, y) === place
    void plugin.takeTouch({ id, isTaken })
    if (!isTaken) return
    backHistory.touch()
    mayLink = true
  })

  letThrough(place)
  // The phone could read "@" or a backslash in the unchecked address differently and open another site.
  const { href } = new URL(url)
  const opened = readBridgeScript()
    .catch(() => '') // without the script the page still shows
    .then(script => plugin.open({ id, url: href, script, box: boxOf(place), trusted, microphone }))
  const runWhenOpen = (command: () => unknown) => void opened.then(command).catch(error => console.warn('a page of another site', error))
  const observer = new ResizeObserver(() => runWhenOpen(() => plugin.place({ id, box: boxOf(place) })))
  observer.observe(place)

  return {
    steps,
    step(by) {
      const count = by < 0 ? backHistory.goBack() : by
      // The user may press back again before the web view has reported this step.
      steps.canBack = backHistory.canGoBack()
      runWhenOpen(() => plugin.step({ id, by: count }))
    },
    post(message, origin) {
      const script = `location.origin === ${JSON.stringify(origin)} && __cvBridgeReceive(${JSON.stringify(message)})`
      runWhenOpen(() => plugin.evaluate({ id, script }))
    },
    reload: () => runWhenOpen(() => plugin.reload({ id })),
    close() {
      runWhenOpen(() => plugin.close({ id }))
      observer.disconnect()
      for (const added of listening) void Promise.resolve(added).then(({ remove }) => remove())
    },
  }
}
