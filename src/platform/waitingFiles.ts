/** Files that wait for a network. The phone keeps them, also when the app ends, for a day. */
import { get, update } from 'idb-keyval'
import { now } from './now'

/** As bytes: in a private window Safari keeps no files. */
interface Kept {
  name: string
  type: string
  content: ArrayBuffer
}
type Waiting = Record<string, { files: Kept[], time: number }>

const key = 'waitingFiles'
const isRecent = ({ time }: Waiting[string]) => now() - time < 24 * 3600 * 1000
const warn = (error: unknown) => void console.warn('a file that waits', error)

const toKept = async (file: File): Promise<Kept> => ({ name: file.name, type: file.type, content: await file.arrayBuffer() })
/** An earlier release has kept the files themselves. */
const toFile = (kept: Kept | File) => kept instanceof File ? kept : new File([kept.content], kept.name, { type: kept.type })

/** What is kept last stays, however long the files before take to read. */
let last = Promise.resolve()

export function keepFiles(name: string, files: File[]) {
  last = last.then(async () => {
    const added = await Promise.all(files.map(toKept))
    await update<Waiting>(key, (kept = {}) => {
      const others = Object.entries(kept).filter(([other, waiting]) => other !== name && isRecent(waiting))
      return Object.fromEntries(added.length ? [...others, [name, { files: added, time: now() }]] : others)
    })
  }).catch(warn) // without room for them they wait as long as the app runs
  return last
}

export async function keptFiles(name: string) {
  try {
    await last
    const waiting = (await get<Waiting>(key))?.[name]
    return waiting && isRecent(waiting) ? waiting.files.map(toFile) : []
  } catch (error) {
    warn(error)
    return []
  }
}
