/** A message that the page's messenger has wrapped, with data about the page. */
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

/** More messages than this in a second would make the app slow. */
const most = { messages: 100, letters: 100_000 }
/** A text named "image…" counts less, so that there is room for a picture of 15 million letters. */
const pictureShare = 1 / 150
/** After too many messages, the page is ignored for this time, in ms. */
const pause = 5000

/** The letters, names and entries of a message, counted no further than needed. */
function lengthOf(message: unknown) {
  const parts: [name: string, value: unknown][] = [['', message]]
  let sum = 0
  while (parts.length && sum <= most.letters) {
    const [name, value] = parts.pop()!
    // No message needs a Map or a Set, and they could hide a large content.
    if (value instanceof Map || value instanceof Set) return Infinity
    const length = Math.max(0, Number(Object(value).length) || 0)
    const isPicture = typeof value === 'string' && name.startsWith('image')
    sum += 1 + name.length + (isPicture ? length * pictureShare : length)
    if (sum > most.letters || typeof value !== 'object') continue
    for (const name in value) parts.push([name, value[name as keyof typeof value]])
  }
  return sum
}

/** Returns a function that lets messages through, unless a page sends too many. */
export function createEar() {
  let second = 0
  let messages = 0
  let letters = 0
  let deafUntil = 0
  return (read: () => unknown) => {
    const now = performance.now()
    if (Math.floor(now / 1000) !== second) [second, messages, letters] = [Math.floor(now / 1000), 0, 0]
    if (now < deafUntil || ++messages > most.messages) return undefined
    const message = read()
    letters += lengthOf(message)
    if (letters <= most.letters) return message
    deafUntil = performance.now() + pause
    return undefined
  }
}

/** Longer ones are no titles. */
export const titleOf = (title: unknown) => String(title ?? '').slice(0, 200)
