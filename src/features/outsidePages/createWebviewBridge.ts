/*
 * Connects one web view's messages with the registered capabilities and carries replies and events
 * back through `post`. Loading the module registers the catalogue; each call of the factory then
 * keeps its own shown origin, cleanups and emitters. A message first moves this state to its
 * sender's origin and then goes to `handlePayload`, whose reply is posted to that same origin.
 */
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

/**
 * With the flag off, `pay.allinpay` isn't registered, so a call of it is answered with
 * NOT_SUPPORTED like an unknown method.
 */
const isEnabled = ({ method }: { method: string }) => envConfig.WEBVIEW_BRIDGE_ENABLE_ALLINPAY_PAY || method !== 'pay.allinpay'
const catalogue = [...appCapabilities, ...mediaCapabilities, ...phoneCapabilities, ...paymentCapabilities, ...bluetoothCapabilities]
catalogue.filter(isEnabled).forEach(defineCapability)

/** The time in ms before an untrusted page can open its next dialog, so that the user can leave the page. */
const timeToLeave = 1500

interface BridgeOptions extends Pick<BridgeContext, 'nav' | 'setNavbarTitle' | 'isInView' | 'toast' | 'modal'> {
  /** Sends a message to the document shown now, but only if that document comes from `origin`. */
  post: (message: object, origin: string) => void
}

export function createWebviewBridge({ post, ...page }: BridgeOptions) {
  const cleanups = { document: new Set<() => void>(), site: new Set<() => void>() }
  const emitters = new Map<string, BridgeContext['emitEvent']>()
  let shownOrigin = ''

  let freeSince = performance.now()
  // `sync` sets the time in the same step as the dialog state changes. With a deferred flush,
  // `isFree` could see a closed dialog and still compare with an old time.
  const unwatch = watch(isDialogOpen, () => (freeSince = performance.now()), { flush: 'sync' })

  async function isFree() {
    while (isDialogOpen() || performance.now() - freeSince < timeToLeave) await wait(100)
    // Taking the time again makes the next waiting call start its own pause: if two calls wait and
    // one passes at 5000, the other can pass at 6500 at the earliest.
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
    documentChanged(origin: string) {
      moveTo(origin)
      // `moveTo` returns early within one site, so this line ends what belonged to the previous
      // document there. After a change of site the set is already empty.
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
    async resume() {
      freeSince = performance.now()
      await wait(600)
      // The origin is read after the wait, so the event goes to the site that is shown by then.
      if (shownOrigin) post(createEventMessage('app.resume'), shownOrigin)
    },
    destroy() {
      unwatch()
      moveTo('')
    },
  }
}
