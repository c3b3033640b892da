/** Files that wait for a network. The phone keeps them, also when the app ends, for a day. */
import { get, update } from 'idb-keyval'

type Waiting = Record<string, { files: File[], time: number }>

const key = 'waitingFiles'
const isRecent = ({ time }: Waiting[string]) => Date.now() - time < 24 * 3600 * 1000
const warn = (error: unknown) => void console.warn('a file that waits', error)

export async function keepFiles(name: string, files: File[]) {
  try {
    await update<Waiting>(key, (kept = {}) => {
      const others = Object.entries(kept).filter(([other, waiting]) => other !== name && isRecent(waiting))
      return Object.fromEntries(files.length ? [...others, [name, { files, time: Date.now() }]] : others)
    })
  } catch (error) {
    warn(error) // without room for them they wait as long as the app runs
  }
}

export async function keptFiles(name: string) {
  try {
    const waiting = (await get<Waiting>(key))?.[name]
    return waiting && isRecent(waiting) ? waiting.files : []
  } catch (error) {
    warn(error)
    return []
  }
}
