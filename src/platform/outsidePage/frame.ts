import { now } from '../now'
import type { OpenOutsidePage } from '.'
import { createEar, titleOf, unwrap, type Envelope } from './messages'
import { originOf } from './originOf'

/** An outside page may do all of this, but it can't replace the app itself. */
const rights = ['downloads', 'forms', 'popups', 'popups-to-escape-sandbox', 'scripts', 'storage-access-by-user-activation']

/** The time that a page has to greet the app, in ms. */
const slowGreeting = 2000

export const openFrame: OpenOutsidePage = (place, { url, embedded, microphone, trusted }, events) => {
  const frame = document.createElement('iframe')
  const origin = originOf(url)
  // A page from the app's own origin could act as the app, and anybody may have uploaded it.
  const isSomebody = origin && !(embedded && origin === location.origin)
  const allowed = [...rights, isSomebody && 'same-origin', trusted && 'modals'].filter(Boolean)
  frame.setAttribute('sandbox', allowed.map(right => `allow-${right}`).join(' '))
  frame.allow = [trusted && 'fullscreen', microphone && 'microphone'].filter(Boolean).join('; ')
  frame.title = '网页'
  frame.src = url

  const steps = { canBack: true, canForward: false }
  /** The origin of the document that has greeted the app. It is empty again after a goodbye. */
  let partner = ''
  let judging: ReturnType<typeof setTimeout> | undefined
  /** The time, by `performance.now()`, at which a page without a greeting counts as unknown. */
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
   * A page that hasn't greeted the app in this time counts as unknown. Loading again doesn't extend the time, or a page could keep
   * the name of the one before.
   */
  function judgeIn(ms: number) {
    const time = performance.now() + ms
    if (time >= judgedAt) return
    endJudging()
    judgedAt = time
    judging = setTimeout(judge, ms)
  }

  const post = (message: object, origin: string) => frame.contentWindow?.postMessage(message, origin)

  /** A message that the app has ignored may have been a goodbye. */
  function loseSight() {
    if (!partner) return
    partner = ''
    events.arrived('')
  }

  const listen = createEar()
  function hear(event: MessageEvent) {
    const { source, origin } = event
    // A document that says goodbye no longer has a window.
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
  // Some pages never finish loading, but show all the same. The app can only look into documents of its own origin.
  let own: Document | null
  const watching = setInterval(() => {
    if (frame.contentDocument === own) return
    own = frame.contentDocument
    if (!partner) judgeIn(slowGreeting)
  }, 300)

  /** Loads the first address again. An address with "#" wouldn't load a second time by itself. */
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
    /** Only the document itself can reload its present page, or the app if it has the same origin. */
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
