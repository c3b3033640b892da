import { now } from '../now'
import type { OpenOutsidePage } from '.'
import { createRateLimit, titleOf, unwrap, type Envelope } from './messages'
import { originOf } from './originOf'

/** With these rights, an outside page can't load another page in place of the app. */
const rights = ['downloads', 'forms', 'popups', 'popups-to-escape-sandbox', 'scripts', 'storage-access-by-user-activation']

const helloTime = 2000

export const openFrame: OpenOutsidePage = (place, { url, embedded, microphone, trusted }, events) => {
  const frame = document.createElement('iframe')
  const origin = originOf(url)
  // Anybody can upload a document to the app's own address. With `allow-same-origin`, such an embedded document could act as the app.
  const mayKeepOrigin = origin && !(embedded && origin === location.origin)
  const allowed = [...rights, mayKeepOrigin && 'same-origin', trusted && 'modals'].filter(Boolean)
  frame.setAttribute('sandbox', allowed.map(right => `allow-${right}`).join(' '))
  frame.allow = ['clipboard-write', trusted && 'fullscreen', microphone && 'microphone'].filter(Boolean).join('; ')
  frame.title = '网页'
  frame.src = url

  const steps = { canBack: true, canForward: false }
  let connectedOrigin = ''
  let helloTimer: ReturnType<typeof setTimeout> | undefined
  let helloDeadline = Infinity

  function stopHelloTimer() {
    clearTimeout(helloTimer)
    helloDeadline = Infinity
  }

  function onHelloTimeout() {
    stopHelloTimer()
    if (connectedOrigin) return
    events.documentChanged(originOf(frame.contentDocument?.URL ?? ''))
    events.title(titleOf(frame.contentDocument?.title))
  }

  /** If a new page doesn't send "hello" in time, the app stops showing the previous page's name. A reload doesn't extend the time. */
  function startHelloTimer(ms: number) {
    const time = performance.now() + ms
    if (time >= helloDeadline) return
    stopHelloTimer()
    helloDeadline = time
    helloTimer = setTimeout(onHelloTimeout, ms)
  }

  const post = (message: object, origin: string) => frame.contentWindow?.postMessage(message, origin)

  function disconnect() {
    if (!connectedOrigin) return
    connectedOrigin = ''
    events.documentChanged('')
  }

  const limitRate = createRateLimit()
  function onMessage(event: MessageEvent) {
    const { source, origin } = event
    // A message without a source is allowed: it is the "bye" of a document that has closed.
    if (source && source !== frame.contentWindow) return
    const message = limitRate(() => unwrap(event.data))
    if (message === undefined) return disconnect()
    const { type, title, steps: backSteps } = Object(message) as { type?: unknown, title?: unknown, steps?: unknown }
    if (type === 'bye' && origin === connectedOrigin) {
      connectedOrigin = ''
      startHelloTimer(helloTime)
    }
    // The origin "null" means that the browser doesn't know whose document this is.
    if (type === 'bye' || !source || origin === 'null') return
    if (type === 'hello') {
      stopHelloTimer()
      connectedOrigin = origin
      events.documentChanged(origin)
    }
    if (type === 'hello' || type === 'title') return events.title(titleOf(title))
    if (type === 'back') return events.back(Number(backSteps) || 1)
    const { canBack = true, canForward = false } = Object(event.data) as Envelope
    Object.assign(steps, { canBack, canForward })
    events.message(message, origin)
  }
  window.addEventListener('message', onMessage)

  frame.addEventListener('load', () => {
    events.loaded()
    startHelloTimer(300)
  })
  // Some pages never finish loading and send no "load" event, so this checks regularly for a new document.
  let knownDocument: Document | null
  const watching = setInterval(() => {
    if (frame.contentDocument === knownDocument) return
    knownDocument = frame.contentDocument
    if (!connectedOrigin) startHelloTimer(helloTime)
  }, 300)

  /** The added `_ts` makes the browser load the address even if it contains a "#". */
  function startAgain() {
    const first = new URL(url)
    first.searchParams.set('_ts', String(now()))
    frame.contentWindow?.location.replace(first.href)
  }

  place.replaceChildren(frame)
  knownDocument = frame.contentDocument
  return {
    steps,
    post,
    reload() {
      if (connectedOrigin) return post({ type: 'reload' }, connectedOrigin)
      try {
        const { history, location } = frame.contentWindow!
        history.replaceState(history.state, '') // Otherwise the browser could send a form again.
        location.reload()
      } catch {
        startAgain()
      }
    },
    close() {
      clearInterval(watching)
      stopHelloTimer()
      window.removeEventListener('message', onMessage)
      frame.remove()
    },
  }
}
