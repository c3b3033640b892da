/** The phone's key-value store: synchronous, values come back as they were put in, a missing one is the empty text. */

export function getStorage<Value = unknown>(key: string): Value | '' {
  const text = localStorage.getItem(key)
  if (text === null) return ''
  try {
    return JSON.parse(text)
  } catch {
    return text as Value
  }
}

/** Throws when the store is full. */
export function setStorage(key: string, value: unknown) {
  localStorage.setItem(key, JSON.stringify(value ?? ''))
}

export function removeStorage(key: string) {
  localStorage.removeItem(key)
}

export const storageKeys = () => Object.keys(localStorage)
