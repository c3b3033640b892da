/** An outside page's message is in `data`. The app's script `cv-bridge-sdk.js` adds the other fields. */
export interface Envelope {
  data?: { action?: unknown, type?: unknown, method?: unknown }
  canBack?: boolean
  canForward?: boolean
}

/** Returns the content of a message, which may come directly, as JSON or wrapped. */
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
/** The limit is 150 times higher for texts in fields whose names begin with "image", because pictures are long texts. */
const pictureShare = 1 / 150
/** If a page has sent too many letters, its messages are ignored for this time, in ms. */
const pause = 5000

/** Counts the letters, names and entries of a message. It stops as soon as there are too many. */
function lengthOf(message: unknown) {
  const parts: [name: string, value: unknown][] = [['', message]]
  let sum = 0
  while (parts.length && sum <= most.letters) {
    const [name, value] = parts.pop()!
    // A Map or a Set counts as too large, since its content isn't counted here. No message needs one.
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
export function createRateLimit() {
  let second = 0
  let messages = 0
  let letters = 0
  let ignoredUntil = 0
  return (read: () => unknown) => {
    const now = performance.now()
    if (Math.floor(now / 1000) !== second) [second, messages, letters] = [Math.floor(now / 1000), 0, 0]
    if (now < ignoredUntil || ++messages > most.messages) return undefined
    const message = read()
    letters += lengthOf(message)
    if (letters <= most.letters) return message
    ignoredUntil = performance.now() + pause
    return undefined
  }
}

/** Cuts a title after 200 letters. */
export const titleOf = (title: unknown) => String(title ?? '').slice(0, 200)
