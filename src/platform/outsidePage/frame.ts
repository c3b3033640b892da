import { now } from '../now'
import type { OpenOutsidePage } from '.'
import { createEar, titleOf, unwrap, type Envelope } from './messages'
import { originOf } from './originOf'

/** An outside page may do what it likes, but not lead the app itself away. */
const rights = ['downloads', 'forms', 'popups', 'popups-to-escape-sandbox', 'scripts', 'storage-access-by-user-activation']

/** In ms: over a slow network a page needs some time for its first word. */
const slowGreeting = 2000

export const openFrame: OpenOutsidePage = (place, { url, embedded, microphone, trusted }, events) => {
  const frame = document.createElement('iframe')
  const origin = originOf(url)
  // Of the app's own origin, a page that anybody may have put there could act as the app.
  const isSomebody = origin && !(embedded && origin === location.origin)
  const allowed = [...rights, isSomebody && 'same-origin', trusted && 'modals'].filter(Boolean)
  frame.setAttribute('sandbox', allowed.map(right => `allow-${right}`).join(' '))
  frame.allow = [trusted && 'fullscreen', microphone && 'microphone'].filter(Boolean).join('; ')
  frame.title = '网页'
  frame.src = url

  const steps = { canBack: true, canForward: false }
  /** The origin of a document that has greeted the app, until it says goodbye. It does what it is asked. */
  let partner = ''
  let judging: ReturnType<typeof setTimeout> | undefined
  /** By `performance.now()`; while nobody is to be judged, never. */
  let judgedAt = Infinity

  function endJudging() {
    clearTimeout(judging)
    judgedAt = Infinity
  }

  function judge() {
    endJudging()
    if (partner) return
    events.arrived(originOf(frame.contentDocument?.URL ?? ''))
    events.title(titleOf(frame.contentDocument?.title))
  }

  /**
   * Whoever hasn't said a word by then may be anybody, if it isn't the app's own page. What comes meanwhile doesn't put it off:
   * a page that loads anew all the time would keep the name of the one before.
   */
  function judgeIn(ms: number) {
    const time = performance.now() + ms
    if (time >= judgedAt) return
    endJudging()
    judgedAt = time
    judging = setTimeout(judge, ms)
  }

  const post = (message: object, origin: string) => frame.contentWindow?.postMessage(message, origin)

  /** What isn't heard may have been a goodbye. */
  function loseSight() {
    if (!partner) return
    partner = ''
    events.arrived('')
  }

  const listen = createEar()
  function hear(event: MessageEvent) {
    const { source, origin } = event
    // Who says goodbye has gone, and is nobody's window any more.
    if (source && source !== frame.contentWindow) return
    const message = listen(() => unwrap(event.data))
    if (message === undefined) return loseSight()
    const { type, title } = Object(message) as { type?: unknown, title?: unknown }
    if (type === 'bye' && origin === partner) {
      partner = ''
      judgeIn(slowGreeting)
    }
    // "null" is a document that belongs to nobody.
    if (type === 'bye' || !source || origin === 'null') return
    if (type === 'hello') {
      endJudging()
      partner = origin
      events.arrived(origin)
    }
    if (type === 'hello' || type === 'title') return events.title(titleOf(title))
    const { canBack = true, canForward = false } = Object(event.data) as Envelope
    Object.assign(steps, { canBack, canForward })
    events.message(message, origin)
  }
  window.addEventListener('message', hear)

  frame.addEventListener('load', () => {
    events.loaded()
    judgeIn(300)
  })
  // A page that never ends loading shows all the same. The app can look into its own documents alone, so it sees them come and go.
  let own: Document | null
  const watching = setInterval(() => {
    if (frame.contentDocument === own) return
    own = frame.contentDocument
    if (!partner) judgeIn(slowGreeting)
  }, 300)

  /** Starts again from the first address; with a "#" in it, the same one wouldn't load anew. */
  function startAgain() {
    const first = new URL(url)
    first.searchParams.set('_ts', String(now()))
    frame.contentWindow?.location.replace(first.href)
  }

  place.replaceChildren(frame)
  own = frame.contentDocument
  return {
    steps,
    post,
    /** Only the document itself can load anew where it is, or the app if it is of the same origin. */
    reload() {
      if (partner) return post({ type: 'reload' }, partner)
      try {
        frame.contentWindow?.location.reload()
      } catch {
        startAgain()
      }
    },
    close() {
      clearInterval(watching)
      endJudging()
      window.removeEventListener('message', hear)
      frame.remove()
    },
  }
}
