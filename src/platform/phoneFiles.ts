/** Files that wait for their upload ("pending files") are kept for one day. */
import { delMany, get, keys, set, update } from 'idb-keyval'
import { now } from './now'
import { getStorage, storageKeys } from './storage'

/** Files are stored as bytes, since Safari can't store files in a private window. */
interface StoredFile {
  name: string
  type: string
  content: ArrayBuffer
}
type PendingFiles = Record<string, { files: StoredFile[], time: number }>

const waitingKey = 'waitingFiles'
const isRecent = ({ time }: PendingFiles[string]) => now() - time < 24 * 3600 * 1000
const warn = (error: unknown) => void console.warn('a file on the phone', error)

const toStored = async (file: File): Promise<StoredFile> => ({ name: file.name, type: file.type, content: await file.arrayBuffer() })
/** Releases up to December 2026 stored a `File`, not its bytes. In March 2027, delete this case, and `| File` here and below. */
const toFile = (stored: StoredFile | File) =>
  stored instanceof File ? stored : new File([stored.content], stored.name, { type: stored.type })

/** Rejects if the phone has no room for the file. */
export const storeFile = async (id: string, file: File) => set(id, await toStored(file))
export async function readStoredFile(id: string) {
  const stored = await get<StoredFile | File>(id)
  return stored && toFile(stored)
}

let lastChange = Promise.resolve()

export function storePendingFiles(name: string, files: File[]) {
  lastChange = lastChange.then(async () => {
    const added = await Promise.all(files.map(toStored))
    await update<PendingFiles>(waitingKey, (kept = {}) => {
      const others = Object.entries(kept).filter(([other, waiting]) => other !== name && isRecent(waiting))
      return Object.fromEntries(added.length ? [...others, [name, { files: added, time: now() }]] : others)
    })
  }).catch(warn) // If the phone has no room, only the open form still has the files.
  return lastChange
}

export async function readPendingFiles(name: string) {
  try {
    await lastChange
    const waiting = (await get<PendingFiles>(waitingKey))?.[name]
    return waiting && isRecent(waiting) ? waiting.files.map(toFile) : []
  } catch (error) {
    warn(error)
    return []
  }
}

export async function deleteUserFiles(owner: string) {
  try {
    await update<PendingFiles>(waitingKey, (kept = {}) =>
      Object.fromEntries(Object.entries(kept).filter(([name]) => !name.startsWith(owner))))
    const records = JSON.stringify(storageKeys().map(key => getStorage(key)))
    await delMany((await keys<string>()).filter(id => id !== waitingKey && !records.includes(id)))
  } catch (error) {
    warn(error)
  }
}
