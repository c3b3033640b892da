/** Joins a page from outside with what the app can do for it. */
import { envConfig } from '@/envConfig'
import { listenToFrame } from '@/platform/outsidePage'
import { wait } from '@/platform/timers'
import { appCapabilities } from './capabilities/app'
import { bluetoothCapabilities } from './capabilities/bluetooth'
import { mediaCapabilities } from './capabilities/media'
import { paymentCapabilities } from './capabilities/payment'
import { phoneCapabilities } from './capabilities/phone'
import { handlePayload } from './dispatcher'
import { createEventMessage } from './protocol'
import { defineCapability, type BridgeContext } from './registry'

const withoutCashier = ({ method }: { method: string }) => envConfig.WEBVIEW_BRIDGE_ENABLE_ALLINPAY_PAY || method !== 'pay.allinpay'
const catalogue = [...appCapabilities, ...mediaCapabilities, ...phoneCapabilities, ...paymentCapabilities, ...bluetoothCapabilities]
catalogue.filter(withoutCashier).forEach(defineCapability)

interface BridgeOptions extends Pick<BridgeContext, 'nav' | 'setNavbarTitle'> {
  frame: () => HTMLIFrameElement | null | undefined
}

/** A message may come as it is, as JSON, or wrapped by the page's messenger. */
function unwrap(message: unknown): unknown {
  if (typeof message === 'string') {
    try {
      return unwrap(JSON.parse(message))
    } catch {
      return message
    }
  }
  const { data } = Object(message) as { data?: { action?: unknown, type?: unknown, method?: unknown } }
  return data && (data.action || data.type || data.method) ? data : message
}

export function createWebviewBridge({ frame, nav, setNavbarTitle }: BridgeOptions) {
  const cleanups = new Set<() => void>()
  /** One for each origin: a page that listens to something is told once, however often it has asked. */
  const emitters = new Map<string, BridgeContext['emitEvent']>()
  /** Of the document that shows now, as it has said itself. */
  let shownOrigin = ''

  function cleanUp() {
    cleanups.forEach(cleanup => cleanup())
    cleanups.clear()
    emitters.clear()
  }

  function emitterTo(origin: string) {
    const emitter = emitters.get(origin) ?? ((event: string, data?: object) => page.post(createEventMessage(event, data), origin))
    emitters.set(origin, emitter)
    return emitter
  }

  const page = listenToFrame(frame, (message, origin) => {
    const payload = unwrap(message)
    if ((Object(payload) as { type?: unknown }).type === 'hello') {
      cleanUp() // what the document before has left running
      shownOrigin = origin
      return
    }
    shownOrigin = origin
    void handlePayload(payload, {
      origin,
      nav,
      setNavbarTitle,
      emitEvent: emitterTo(origin),
      addCleanup: cleanup => void cleanups.add(cleanup),
    }, reply => page.post(reply, origin))
  })

  return {
    /** The app, or its page, is shown again. */
    async resume() {
      await wait(600)
      if (shownOrigin) page.post(createEventMessage('app.resume'), shownOrigin)
    },
    destroy() {
      page.stop()
      cleanUp()
    },
  }
}
