/** Joins a page from outside with what the app can do for it. */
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

/** In ms: who has closed what a page has laid over the app can leave before it does so again. */
const respite = 1500

interface BridgeOptions extends Pick<BridgeContext, 'nav' | 'setNavbarTitle' | 'isInView' | 'toast' | 'modal'> {
  /** Reaches the document that shows, if it is of this origin. */
  post: (message: object, origin: string) => void
}

export function createWebviewBridge({ post, ...page }: BridgeOptions) {
  const cleanups = { document: new Set<() => void>(), site: new Set<() => void>() }
  /** One for each origin: a page that listens to something is told once, however often it has asked. */
  const emitters = new Map<string, BridgeContext['emitEvent']>()
  /** Of the document that shows now; empty while nobody knows. */
  let shownOrigin = ''

  let freeSince = performance.now()
  const unwatch = watch(isDialogOpen, () => (freeSince = performance.now()), { flush: 'sync' })

  async function isFree() {
    while (isDialogOpen() || performance.now() - freeSince < respite) await wait(100)
    // What it shows now may take a while to come.
    freeSince = performance.now()
    return page.isInView()
  }

  function end(what: keyof typeof cleanups) {
    cleanups[what].forEach(cleanup => cleanup())
    cleanups[what].clear()
  }

  function moveTo(origin: string) {
    if (origin === shownOrigin) return
    shownOrigin = origin
    end('document')
    end('site')
    emitters.clear()
  }

  function emitterTo(origin: string) {
    const emitter = emitters.get(origin) ?? ((event: string, data?: object) => post(createEventMessage(event, data), origin))
    emitters.set(origin, emitter)
    return emitter
  }

  return {
    /** Another document shows. What the one before has left running ends. */
    arrived(origin: string) {
      moveTo(origin)
      end('document')
    },
    hear(message: unknown, origin: string) {
      moveTo(origin)
      void handlePayload(message, {
        ...page,
        isFree,
        origin,
        emitEvent: emitterTo(origin),
        addCleanup: (cleanup, of) => void cleanups[of].add(cleanup),
      }, reply => post(reply, origin))
    },
    /** The app, or its page, is shown again. */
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
