import type { OpenOutsidePage } from '.'
import { createEar, originOf, unwrap, type Envelope } from './messages'

/** An outside page may do what it likes, but not lead the app itself away. */
const rights = ['downloads', 'forms', 'popups', 'popups-to-escape-sandbox', 'scripts', 'storage-access-by-user-activation']

export const openFrame: OpenOutsidePage = (place, { url, embedded, microphone, dialogs }, events) => {
  const frame = document.createElement('iframe')
  // Of the app's own origin, a page that anybody may have put there could act as the app.
  const isSomebody = !embedded || originOf(url) !== location.origin
  const allowed = [...rights, isSomebody && 'same-origin', dialogs && 'modals'].filter(Boolean)
  frame.setAttribute('sandbox', allowed.map(right => `allow-${right}`).join(' '))
  frame.allow = microphone ? 'fullscreen; microphone' : 'fullscreen'
  frame.title = '网页'
  frame.src = url

  const steps = { canBack: true, canForward: false }
  /** The origin of a document that has greeted the app, until it says goodbye. It does what it is asked. */
  let partner = ''
  let judging: ReturnType<typeof setTimeout> | undefined

  const post = (message: object, origin: string) => frame.contentWindow?.postMessage(message, origin)

  const isHeard = createEar()
  function hear({ source, origin, data }: MessageEvent) {
    // Who says goodbye has gone, and is nobody's window any more.
    if ((source && source !== frame.contentWindow) || !isHeard()) return
    const message = unwrap(data)
    const { type, title } = Object(message) as { type?: unknown, title?: unknown }
    if (type === 'bye' && origin === partner) {
      clearTimeout(judging)
      partner = ''
    }
    // "null" is a document that belongs to nobody.
    if (type === 'bye' || !source || origin === 'null') return
    if (type === 'hello') {
      clearTimeout(judging)
      partner = origin
      events.arrived(origin)
    }
    if (type === 'hello' || type === 'title') return events.title(String(title ?? ''))
    const { canBack = true, canForward = false } = Object(data) as Envelope
    Object.assign(steps, { canBack, canForward })
    events.message(message, origin)
  }
  window.addEventListener('message', hear)

  frame.addEventListener('load', () => {
    events.loaded()
    clearTimeout(judging)
    // One that hasn't said a word by then may be anybody's, if it isn't the app's own.
    judging = setTimeout(() => {
      if (partner) return
      events.arrived(frame.contentDocument ? location.origin : '')
      events.title(frame.contentDocument?.title ?? '')
    }, 300)
  })

  /** Starts again from the first address; with a "#" in it, the same one wouldn't load anew. */
  function startAgain() {
    const first = new URL(url)
    first.searchParams.set('_ts', String(Date.now()))
    frame.contentWindow?.location.replace(first.href)
  }

  place.replaceChildren(frame)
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
      clearTimeout(judging)
      window.removeEventListener('message', hear)
      frame.remove()
    },
  }
}
