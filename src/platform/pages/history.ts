/**
 * The browser's history. Every entry keeps the addresses of the whole stack: their number is the entry's place, and a
 * reload finds the pages below again.
 */
interface Entry {
  stack: string[]
  /** So many entries of the same pages lie before it: back leads from it to them, and closes what is open there. */
  spare?: number
}

/** The entry at which the browser stands. */
let here: Entry = { stack: [] }
export const historyDepth = () => here.stack.length
export const spareDepth = () => Number(here.spare ?? 0)
/** Counted in entries. */
const place = () => historyDepth() + spareDepth()

const write = (how: 'pushState' | 'replaceState') => (stack: string[], spare = 0) => {
  here = { stack, spare }
  history[how](here, '', `#${stack.at(-1)}`)
}
export const addEntry = write('pushState')
export const replaceEntry = write('replaceState')

let arrive: (() => void) | undefined

/**
 * Answers where the browser stands, and reports when its buttons or a written address have moved it, and whether the phone
 * has shown that by itself, as it does for a swipe from the edge. `readWritten` says where a written address leads.
 */
export function startHistory(readWritten: (address: string) => string, onMove: (addresses: string[], isAnimated: boolean) => void) {
  const written = () => readWritten(location.hash.slice(1))
  const { stack = [written()], spare } = (history.state as Entry | null) ?? {}
  replaceEntry(stack, spare)
  window.addEventListener('popstate', ({ state, hasUAVisualTransition = true }) => {
    if (state) here = state as Entry
    // It lies behind the spare entry, if there is one, until its page is open.
    else replaceEntry([...here.stack, written()], here.spare)
    if (arrive) arrive()
    else onMove(here.stack, hasUAVisualTransition)
  })
  return stack
}

/**
 * Moves the browser to the entry at this place, wherever the user has moved it meanwhile. Outside pages in
 * frames leave entries between ours: `navigation` skips them, without it each takes a step of its own.
 */
export async function travelTo(goal: number, stand = place) {
  for (let tries = 0; tries < 5 && stand() !== goal; tries++) await travel(goal - stand())
  // A browser keeps some fifty entries: an outside page may have pushed ours out with its own.
  if (stand() > goal) replaceEntry(here.stack.slice(0, goal))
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
