/** Stores files on the phone that have no other copy. Files that wait for a network are deleted after a day. */
import { delMany, get, keys, set, update } from 'idb-keyval'
import { now } from './now'
import { getStorage, storageKeys } from './storage'

/** Files are stored as bytes, since Safari can't store files in a private window. */
interface Kept {
  name: string
  type: string
  content: ArrayBuffer
}
type Waiting = Record<string, { files: Kept[], time: number }>

const waitingKey = 'waitingFiles'
const isRecent = ({ time }: Waiting[string]) => now() - time < 24 * 3600 * 1000
const warn = (error: unknown) => void console.warn('a file on the phone', error)

const toKept = async (file: File): Promise<Kept> => ({ name: file.name, type: file.type, content: await file.arrayBuffer() })
/** Releases up to December 2026 stored the files themselves. Drop `File` here in March 2027. */
const toFile = (kept: Kept | File) => kept instanceof File ? kept : new File([kept.content], kept.name, { type: kept.type })

/** Rejects if the phone has no room for the file. */
export const storeFile = async (id: string, file: File) => set(id, await toKept(file))
export async function readStoredFile(id: string) {
  const kept = await get<Kept | File>(id)
  return kept && toFile(kept)
}

/** Changes run one after another, so that the latest one counts. */
let last = Promise.resolve()

export function storePendingFiles(name: string, files: File[]) {
  last = last.then(async () => {
    const added = await Promise.all(files.map(toKept))
    await update<Waiting>(waitingKey, (kept = {}) => {
      const others = Object.entries(kept).filter(([other, waiting]) => other !== name && isRecent(waiting))
      return Object.fromEntries(added.length ? [...others, [name, { files: added, time: now() }]] : others)
    })
  }).catch(warn) // Without room on the phone, the files stay in memory until the app ends.
  return last
}

export async function readPendingFiles(name: string) {
  try {
    await last
    const waiting = (await get<Waiting>(waitingKey))?.[name]
    return waiting && isRecent(waiting) ? waiting.files.map(toFile) : []
  } catch (error) {
    warn(error)
    return []
  }
}

/** Deletes the files of a user, whose names begin with `owner`, and files whose record is gone. */
export async function deleteUserFiles(owner: string) {
  try {
    await update<Waiting>(waitingKey, (kept = {}) => Object.fromEntries(Object.entries(kept).filter(([name]) => !name.startsWith(owner))))
    const records = JSON.stringify(storageKeys().map(key => getStorage(key)))
    await delMany((await keys<string>()).filter(id => id !== waitingKey && !records.includes(id)))
  } catch (error) {
    warn(error)
  }
}
