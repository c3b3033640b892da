/** Connects an outside page with the capabilities of the app. */
import { watch } from 'vue'
import { envConfig } from '@/envConfig'
import { isDialogOpen } from '@/platform/dialogs'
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

/** In ms. After the user closes a dialog of a page, they have this long to leave before the page may show the next one. */
const timeToLeave = 1500

interface BridgeOptions extends Pick<BridgeContext, 'nav' | 'setNavbarTitle' | 'isInView' | 'toast' | 'modal'> {
  /** Sends a message to the shown document, if that belongs to this origin. */
  post: (message: object, origin: string) => void
}

export function createWebviewBridge({ post, ...page }: BridgeOptions) {
  const cleanups = { document: new Set<() => void>(), site: new Set<() => void>() }
  /** There is one emitter per origin, so a page gets each event only once, however often it has subscribed. */
  const emitters = new Map<string, BridgeContext['emitEvent']>()
  /** The origin of the shown document. It is empty while we don't know it. */
  let shownOrigin = ''

  let freeSince = performance.now()
  const unwatch = watch(isDialogOpen, () => (freeSince = performance.now()), { flush: 'sync' })

  async function isFree() {
    while (isDialogOpen() || performance.now() - freeSince < timeToLeave) await wait(100)
    // The dialog that the page shows now may take a while to open.
    freeSince = performance.now()
    return page.isInView()
  }

  function runCleanups(what: keyof typeof cleanups) {
    cleanups[what].forEach(cleanup => cleanup())
    cleanups[what].clear()
  }

  function moveTo(origin: string) {
    if (origin === shownOrigin) return
    shownOrigin = origin
    runCleanups('document')
    runCleanups('site')
    emitters.clear()
  }

  function emitterFor(origin: string) {
    const emitter = emitters.get(origin) ?? ((event: string, data?: object) => post(createEventMessage(event, data), origin))
    emitters.set(origin, emitter)
    return emitter
  }

  return {
    /** The view shows another document. Everything that the earlier document has left running ends. */
    arrived(origin: string) {
      moveTo(origin)
      runCleanups('document')
    },
    handleMessage(message: unknown, origin: string) {
      moveTo(origin)
      void handlePayload(message, {
        ...page,
        isFree,
        origin,
        emitEvent: emitterFor(origin),
        addCleanup: (cleanup, of) => void cleanups[of].add(cleanup),
      }, reply => post(reply, origin))
    },
    /** The user comes back to the app, or to its page. */
    async resume() {
      freeSince = performance.now()
      await wait(600)
      if (shownOrigin) post(createEventMessage('app.resume'), shownOrigin)
    },
    destroy() {
      unwatch()
      moveTo('')
    },
  }
}
