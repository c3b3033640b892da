/** Some web views have no storage, and some users forbid it. */
function findStorage(name: 'localStorage' | 'sessionStorage') {
  try {
    return window[name] as Storage | null
  } catch {
    return null
  }
}
const disk = () => findStorage('localStorage')
/** Contains the values of `setTabStorage`, and those for which the disk has no room. */
const tabStorage = () => findStorage('sessionStorage')

const memoryValues = new Map<string, string>(Object.entries(tabStorage() ?? {}))
// What another browser tab has stored is newer, so it counts after a reload. The sandbox reads the time in Node, where there is no window.
globalThis.window?.addEventListener('storage', ({ key }) => void (key && tabStorage()?.removeItem(key)))

function removeRefused(key: string) {
  if (memoryValues.delete(key)) tabStorage()?.removeItem(key)
}

function parseValue<Value>(text: string | null): Value | '' {
  if (text === null) return ''
  try {
    return JSON.parse(text) ?? ''
  } catch {
    return text as Value
  }
}

export const getStorage = <Value = unknown>(key: string) => parseValue<Value>(memoryValues.get(key) ?? disk()?.getItem(key) ?? null)

/** The value survives a reload, but not the end of the app. */
export function setTabStorage(key: string, value: unknown) {
  const text = JSON.stringify(value ?? '')
  memoryValues.set(key, text)
  try {
    tabStorage()?.setItem(key, text)
  } catch {
    // There is no room, so the value is lost at the next reload.
  }
}

export function setStorage(key: string, value: unknown) {
  try {
    disk()!.setItem(key, JSON.stringify(value ?? ''))
    removeRefused(key)
  } catch (error) {
    console.warn(`no room for "${key}"`, error)
    // The old value mustn't come back at the next start.
    removeStorage(key)
    setTabStorage(key, value)
  }
}

/** If there is no room, the old value stays and the function throws an error. */
export function setStorageOrThrow(key: string, value: unknown) {
  try {
    disk()!.setItem(key, JSON.stringify(value))
    removeRefused(key)
  } catch (error) {
    throw new Error('手机存储空间不足', { cause: error })
  }
}

export function removeStorage(key: string) {
  removeRefused(key)
  disk()?.removeItem(key)
}

export const storageKeys = () => [...new Set([...Object.keys(disk() ?? {}), ...memoryValues.keys()])]

/** Runs only when another browser tab has changed the value. */
export const onStorageChange = (key: string, listener: () => void) =>
  window.addEventListener('storage', event => (event.key === key || event.key === null) && listener())

export const onRemovedByOtherTab = (listener: (key: string, value: unknown) => void) =>
  window.addEventListener('storage', ({ key, oldValue, newValue }) => {
    if (key && newValue === null) listener(key, parseValue(oldValue))
  })
