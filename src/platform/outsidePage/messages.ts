/** The app's script `cv-bridge-sdk.js` adds all fields except `data`. */
export interface Envelope {
  data?: { action?: unknown, type?: unknown, method?: unknown }
  canBack?: boolean
  canForward?: boolean
}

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

/** The most that an outside page may send in one second. */
const most = { messages: 100, letters: 100_000 }
/** Pictures are long texts in fields whose names begin with "image", so their limit is 150 times higher. */
const pictureShare = 1 / 150
const pause = 5000

function lengthOf(message: unknown) {
  const parts: [name: string, value: unknown][] = [['', message]]
  let sum = 0
  while (parts.length && sum <= most.letters) {
    const [name, value] = parts.pop()!
    // Messages with a Map or a Set are refused, because this function can't measure their content.
    if (value instanceof Map || value instanceof Set) return Infinity
    const length = Math.max(0, Number(Object(value).length) || 0)
    const isPicture = typeof value === 'string' && name.startsWith('image')
    sum += 1 + name.length + (isPicture ? length * pictureShare : length)
    if (sum > most.letters || typeof value !== 'object') continue
    for (const name in value) parts.push([name, value[name as keyof typeof value]])
  }
  return sum
}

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

export const titleOf = (title: unknown) => String(title ?? '').slice(0, 200)
