/**
 * The browser's history. Every entry keeps the addresses of the whole stack: their number is the entry's place, and a
 * reload finds the pages below again.
 */
import { readAnswer } from '../miniProgram'
import { os } from '../system'
import { formatAddress, parseAddress, type Address } from './address'

interface Entry {
  stack: string[]
  /** Their visits, which an earlier release didn't keep. */
  visits?: string[]
  /** The mark of whoever had these pages open, if they were signed in: nobody else gets to see them. */
  user?: string
  /** So many entries of the same pages lie before it: back leads from it to them, and closes what is open there. */
  spare?: number
  /** It came without a tap. */
  isUnasked?: boolean
}

/** A page as the history knows it, with the mark of that one visit to it. */
export interface Visited extends Address {
  visit?: string
}

/** The entry at which the browser stands. */
let here: Entry = { stack: [] }
export const historyDepth = () => here.stack.length
export const spareDepth = () => Number(here.spare ?? 0)
/** Counted in entries. */
const place = () => historyDepth() + spareDepth()

/** Tells the mark of whoever is signed in now. */
let currentUser = () => ''
export const readUserMark = () => currentUser()
/** Whose step is under way: the next user may have come meanwhile. */
let writer = ''
export const writeEntriesFor = (userMark: string) => void (writer = userMark)
/** The browser stands at pages that somebody else had open. */
export const isForeign = () => Boolean(here.user) && here.user !== currentUser()
const pagesHere = () => here.stack.map((address, index): Visited => ({ ...parseAddress(address), visit: here.visits?.[index] }))

const write = (how: 'pushState' | 'replaceState') => (pages: Visited[], spare = 0) => {
  const isUnasked = how === 'pushState' ? navigator.userActivation?.isActive === false : here.isUnasked
  here = { stack: pages.map(formatAddress), visits: pages.map(({ visit }) => visit ?? ''), user: writer || currentUser(), spare, isUnasked }
  history[how](here, '', `#${here.stack.at(-1)}`)
}
export const addEntry = write('pushState')
export const replaceEntry = write('replaceState')

/** A reload just as an entry was added may have put it in place of the one before it: back would leave the app. */
function addMissing() {
  const { navigation } = window
  if (!navigation || place() <= navigation.currentEntry!.index + 1) return
  writer = here.user ?? ''
  const pages = pagesHere()
  pages.forEach((_, index) => (index ? addEntry : replaceEntry)(pages.slice(0, index + 1)))
}

let arrive: (() => void) | undefined

/**
 * Answers where the browser stands, and reports when its buttons or a written address have moved it, and whether the phone
 * has shown that by itself, as it does for a swipe from the edge. `readWritten` says where a written address leads, and `markUser`
 * who is signed in. A step of ours takes back what the user does meanwhile; an address written then is `missed`. The mini-program
 * answers by an entry that nobody has opened: `takeBack` leads back from it.
 */
export function startHistory(
  readWritten: (address: string) => string, markUser: () => string, onMove: (pages: Visited[], isAnimated: boolean) => void,
  missed: (written: Address) => void, takeBack: () => void,
) {
  currentUser = markUser
  const answer = history.state ? undefined : readAnswer(location.hash)
  if (answer) {
    const { stack } = Object(answer.entry) as Partial<Entry>
    history.replaceState(answer.entry ?? null, '', `#${stack?.at(-1) ?? ''}`)
    answer.pass()
  }
  const written = () => parseAddress(readWritten(location.hash.slice(1)))
  if (history.state) here = history.state as Entry
  else replaceEntry([written()])
  addMissing()
  window.addEventListener('popstate', ({ state, hasUAVisualTransition = true }) => {
    const answer = state ? undefined : readAnswer(location.hash)
    if (answer) {
      writer = here.user ?? ''
      replaceEntry(pagesHere(), spareDepth() + 1)
      takeBack()
      return answer.pass()
    }
    if (state) here = state as Entry
    // It lies behind the spare entry, if there is one, until its page is open.
    else replaceEntry([...pagesHere(), written()], here.spare)
    if (!arrive) return onMove(pagesHere(), hasUAVisualTransition)
    arrive()
    if (!state) missed(pagesHere().at(-1)!)
  })
  return pagesHere()
}

/**
 * An iPhone's way back leads past an entry that came without a tap, and past the one below it, maybe out of the app. Now that a tap
 * has come, such an entry can be added anew: answers how, once.
 */
export function claimSkipped() {
  const entry = here
  if (os !== 'ios' || !entry.isUnasked || place() === 1) return
  entry.isUnasked = false
  return async () => {
    if (here !== entry) return
    const pages = pagesHere()
    await travelTo(place() - 1)
    addEntry(pages, entry.spare)
  }
}

/**
 * Moves the browser to the entry at this place, wherever the user has moved it meanwhile. Outside pages in
 * frames leave entries between ours: `navigation` skips them, without it each takes a step of its own.
 */
export async function travelTo(goal: number, stand = place) {
  for (let tries = 0; tries < 5 && stand() !== goal; tries++) await travel(goal - stand())
  // A browser keeps some fifty entries: an outside page may have pushed ours out with its own.
  if (stand() > goal) replaceEntry(pagesHere().slice(0, goal))
}

function travel(steps: number) {
  return new Promise<void>((resolve) => {
    let late: ReturnType<typeof setTimeout> | undefined
    const settle = () => {
      clearTimeout(late)
      if (arrive === settle) arrive = undefined
      resolve()
    }
    arrive = settle
    const { navigation } = window
    if (!navigation) {
      // A busy phone runs a timer that is due before it tells of the step, but not a whole row of them.
      const settleAfter = (timers: number) => void (late = setTimeout(() => timers > 1 ? settleAfter(timers - 1) : settle(), 50))
      settleAfter(10)
      return history.go(steps)
    }
    const settleSoon = () => void (late = setTimeout(settle))
    const entry = navigation.entries()[navigation.currentEntry!.index + steps]
    // However long a busy phone takes: a second step could lead out of the app, and so would one to where no entry of ours is.
    if (entry) navigation.traverseTo(entry.key).finished!.then(settleSoon, settleSoon)
    else settle()
  })
}
