/** Stores values of any type on the phone. Reading a value that isn't there returns an empty text. */

/** Values that didn't fit into the phone's storage. They stay in memory until the app ends. */
const memoryValues = new Map<string, string>()

/** Returns the browser's storage, if there is one. Some web views have none, and some users forbid it. */
function disk() {
  try {
    return window.localStorage as Storage | null
  } catch {
    return null
  }
}

export function getStorage<Value = unknown>(key: string): Value | '' {
  const text = memoryValues.get(key) ?? disk()?.getItem(key) ?? null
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
    memoryValues.delete(key)
  } catch (error) {
    console.warn(`no room for "${key}"`, error)
    // The old value is removed, so that it doesn't come back at the next start.
    disk()?.removeItem(key)
    memoryValues.set(key, text)
  }
}

/** Stores a value that must not get lost. If there is no room, the old value stays and the function throws an error. */
export function setStorageOrThrow(key: string, value: unknown) {
  try {
    disk()!.setItem(key, JSON.stringify(value))
    memoryValues.delete(key)
  } catch (error) {
    throw new Error('手机存储空间不足', { cause: error })
  }
}

export function removeStorage(key: string) {
  memoryValues.delete(key)
  disk()?.removeItem(key)
}

export const storageKeys = () => [...new Set([...Object.keys(disk() ?? {}), ...memoryValues.keys()])]

/** The listener runs when another browser tab has changed the value. */
export const onStorageChange = (key: string, listener: () => void) =>
  window.addEventListener('storage', event => (event.key === key || event.key === null) && listener())
