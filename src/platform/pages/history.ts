/**
 * The browser's history. Every entry keeps the addresses of the whole stack: their number is the entry's place, and a
 * reload finds the pages below again.
 */
interface Entry { stack: string[] }

/** The addresses of the entry at which the browser stands. */
let here: string[] = []
export const historyDepth = () => here.length

const write = (how: 'pushState' | 'replaceState') => (addresses: string[]) => {
  here = addresses
  history[how]({ stack: here } satisfies Entry, '', `#${here.at(-1)}`)
}
export const addEntry = write('pushState')
export const replaceEntry = write('replaceState')

let arrive: (() => void) | undefined

/** Answers where the browser stands, and reports when its buttons or a written address have moved it. */
export function startHistory(first: string, onMove: (addresses: string[]) => void) {
  replaceEntry((history.state as Entry | null)?.stack ?? [first])
  window.addEventListener('popstate', ({ state }) => {
    if (state) here = (state as Entry).stack
    else replaceEntry([...here, location.hash.slice(1)])
    if (arrive) arrive()
    else onMove(here)
  })
  return here
}

/**
 * Moves the browser to the entry of a stack this deep, wherever the user has moved it meanwhile. Outside pages in
 * frames leave entries between ours: `navigation` skips them, without it each takes a step of its own.
 */
export async function travelTo(depth: number) {
  for (let tries = 0; tries < 5 && here.length !== depth; tries++) await travel(depth - here.length)
}

function travel(steps: number) {
  return new Promise<void>((resolve) => {
    const late = setTimeout(() => arrive?.(), 500)
    arrive = () => {
      clearTimeout(late)
      arrive = undefined
      resolve()
    }
    const { navigation } = window
    const entry = navigation?.entries()[navigation.currentEntry!.index + steps]
    if (entry) navigation.traverseTo(entry.key)
    else history.go(steps)
  })
}
