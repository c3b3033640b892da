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

interface BridgeOptions extends Pick<BridgeContext, 'nav' | 'setNavbarTitle' | 'isInView' | 'toast' | 'modal'> {
  frame: () => HTMLIFrameElement | null | undefined
}

/** What a page sends: a message, or one that its messenger has wrapped, with what only the page knows of itself. */
interface Envelope { data?: { action?: unknown, type?: unknown, method?: unknown }, canBack?: boolean, canForward?: boolean }

/** A message may come as it is, as JSON, or wrapped. */
function unwrap(message: unknown): unknown {
  if (typeof message === 'string') {
    try {
      return unwrap(JSON.parse(message))
    } catch {
      return message
    }
  }
  const { data } = Object(message) as Envelope
  return data && (data.action || data.type || data.method) ? data : message
}

export function createWebviewBridge({ frame, ...page }: BridgeOptions) {
  const cleanups = { document: new Set<() => void>(), site: new Set<() => void>() }
  /** One for each origin: a page that listens to something is told once, however often it has asked. */
  const emitters = new Map<string, BridgeContext['emitEvent']>()
  /** Of the document that shows now, as it has said itself; empty while nobody knows. */
  let shownOrigin = ''
  /** A document has spoken that is still loading. */
  let isExpected = false
  let judging: ReturnType<typeof setTimeout> | undefined
  /** The document understands what the app asks of it. */
  let isPartner = false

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
    const emitter = emitters.get(origin) ?? ((event: string, data?: object) => outside.post(createEventMessage(event, data), origin))
    emitters.set(origin, emitter)
    return emitter
  }

  const outside = listenToFrame(frame, (message, origin) => {
    const payload = unwrap(message)
    moveTo(origin)
    const { type, loading } = Object(payload) as { type?: unknown, loading?: boolean }
    if (type === 'hello') {
      end('document')
      clearTimeout(judging)
      isExpected = loading !== false
      isPartner = true
      return
    }
    const { canBack = true, canForward = false } = Object(message) as Envelope
    void handlePayload(payload, {
      ...page,
      origin,
      history: { canBack, canForward },
      emitEvent: emitterTo(origin),
      addCleanup: (cleanup, of) => void cleanups[of].add(cleanup),
    }, reply => outside.post(reply, origin))
  })

  return {
    /** A document has arrived in the frame. One that hasn't said a word by now may be anybody's. */
    loaded() {
      clearTimeout(judging)
      judging = setTimeout(() => {
        if (!isExpected) {
          isPartner = false
          moveTo('')
        }
        isExpected = false
      }, 300)
    },
    /** Has the page load anew where it is, which only itself can do. Answers false when it doesn't know how. */
    reload() {
      if (isPartner) outside.post({ type: 'reload' }, shownOrigin)
      return isPartner
    },
    /** The app, or its page, is shown again. */
    async resume() {
      await wait(600)
      if (shownOrigin) outside.post(createEventMessage('app.resume'), shownOrigin)
    },
    destroy() {
      outside.stop()
      clearTimeout(judging)
      moveTo('')
    },
  }
}
