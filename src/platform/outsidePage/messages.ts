/** What a page sends: a message, or one that its messenger has wrapped, with what only the page knows of itself. */
export interface Envelope {
  data?: { action?: unknown, type?: unknown, method?: unknown }
  canBack?: boolean
  canForward?: boolean
}

/** A message may come as it is, as JSON, or wrapped. */
export function unwrap(message: unknown): unknown {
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

/** More than this in a second would hold up the app, which does what it hears. */
const most = 100

/** Whether a page is heard now: one that never stops talking isn't, until the next second. */
export function createEar() {
  let second = 0
  let count = 0
  return () => {
    const now = Math.floor(performance.now() / 1000)
    count = now === second ? count + 1 : 1
    second = now
    return count <= most
  }
}

/** Of an address that a browser shows; empty for what belongs to nobody. */
export function originOf(url: string) {
  try {
    return new URL(url).origin
  } catch {
    return ''
  }
}
