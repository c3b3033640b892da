/** The phone's key-value store: synchronous, values come back as they were put in, a missing one is the empty text. */

/** What the phone had no room for: it counts until the app ends. */
const unkept = new Map<string, string>()

/** Another app's web view may have none, and some people let no site keep anything. The app is there for them all the same. */
function disk() {
  try {
    return window.localStorage as Storage | null
  } catch {
    return null
  }
}

export function getStorage<Value = unknown>(key: string): Value | '' {
  const text = unkept.get(key) ?? disk()?.getItem(key) ?? null
  if (text === null) return ''
  try {
    return JSON.parse(text) ?? ''
  } catch {
    return text as Value
  }
}

export function setStorage(key: string, value: unknown) {
  const text = JSON.stringify(value ?? '')
  try {
    disk()!.setItem(key, text)
    unkept.delete(key)
  } catch (error) {
    console.warn(`no room for "${key}"`, error)
    // The former value must not come back with the next start.
    disk()?.removeItem(key)
    unkept.set(key, text)
  }
}

/** For what has no other copy: when there is no room, the caller hears of it and the former value stays. */
export function keepStorage(key: string, value: unknown) {
  try {
    disk()!.setItem(key, JSON.stringify(value))
    unkept.delete(key)
  } catch (error) {
    throw new Error('手机存储空间不足', { cause: error })
  }
}

export function removeStorage(key: string) {
  unkept.delete(key)
  disk()?.removeItem(key)
}

export const storageKeys = () => [...new Set([...Object.keys(disk() ?? {}), ...unkept.keys()])]

/** Another tab of the browser has changed what this one holds. */
export const onStorageChange = (key: string, listener: () => void) =>
  window.addEventListener('storage', event => (event.key === key || event.key === null) && listener())
