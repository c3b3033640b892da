/** Each entry holds the addresses of all open pages, so that a reload can open the pages again. */
import { isRestarting, restart } from '../lifecycle'
import { parseMiniProgramAnswer } from '../miniProgram'
import { os } from '../system'
import { formatAddress, parseAddress, type Address } from './address'

interface Entry {
  stack: string[]
  /**
   * The ids of the visits to these pages, in the same order. Releases up to December 2026 didn't store the ids, so make this field required
   * in March 2027.
   */
  visits?: string[]
  /** Identifies the only user who can open these pages. */
  user?: string
  /** How many entries before this one hold the same pages. `spareEntries.ts` says what they are for. */
  spare?: number
  /** The entry was added without a tap. */
  isUnasked?: boolean
}

export interface HistoryPage extends Address {
  visit?: string
}

let currentEntry: Entry = { stack: [] }
export const historyDepth = () => currentEntry.stack.length
export const spareDepth = () => Number(currentEntry.spare ?? 0)
const entryPosition = () => historyDepth() + spareDepth()

let currentUser = () => ''
export const currentUserMark = () => currentUser()
/** The user who began the navigation. Another user may have signed in since then. */
let entryUser = ''
export const setEntryUser = (userMark: string) => void (entryUser = userMark)
export const isOtherUsersEntry = () => Boolean(currentEntry.user) && currentEntry.user !== currentUser()
const pagesOfEntry = () => currentEntry.stack.map((address, index): HistoryPage =>
  ({ ...parseAddress(address), visit: currentEntry.visits?.[index] }))

const write = (how: 'pushState' | 'replaceState') => (pages: HistoryPage[], spare = 0) => {
  const isUnasked = how === 'pushState' ? navigator.userActivation?.isActive === false : currentEntry.isUnasked
  const visits = pages.map(({ visit }) => visit ?? '')
  currentEntry = { stack: pages.map(formatAddress), visits, user: entryUser || currentUser(), spare, isUnasked }
  history[how](currentEntry, '', `#${currentEntry.stack.at(-1)}`)
}
export const addEntry = write('pushState')
export const replaceEntry = write('replaceState')

/**
 * Without earlier entries, the back button would leave the app. A reload at the wrong moment can lose some, and if the mini-program opens a
 * new web view to bring its answer, all are missing. iPhones before iOS 26.2 lack the Navigation API, but their reloads lose no entries.
 */
function restoreLostEntries(hasAnswer: boolean) {
  const { navigation } = window
  const areLost = navigation ? entryPosition() > navigation.currentEntry!.index + 1 : hasAnswer
  if (!areLost) return
  entryUser = currentEntry.user ?? ''
  const pages = pagesOfEntry()
  pages.forEach((_, index) => (index ? addEntry : replaceEntry)(pages.slice(0, index + 1)))
}

let finishMove: (() => void) | undefined

interface HistoryOptions {
  readWritten: (address: string) => string
  markUser: () => string
  onMove: (pages: HistoryPage[], isAnimated: boolean) => void
  /** Runs instead of `onMove` if the user typed an address while the app was changing pages. */
  missed: (written: Address) => void
  /** Leaves the entry that the mini-program has added to bring its answer. */
  takeBack: () => void
}

export function startHistory({ readWritten, markUser, onMove, missed, takeBack }: HistoryOptions) {
  currentUser = markUser
  const answer = history.state ? undefined : parseMiniProgramAnswer(location.hash)
  if (answer) {
    const { stack } = Object(answer.entry) as Partial<Entry>
    history.replaceState(answer.entry ?? null, '', `#${stack?.at(-1) ?? ''}`)
    answer.deliver()
  }
  const written = () => parseAddress(readWritten(location.hash.slice(1)))
  if (history.state) currentEntry = history.state as Entry
  else replaceEntry([written()])
  restoreLostEntries(Boolean(answer))
  window.addEventListener('popstate', ({ state, hasUAVisualTransition = true }) => {
    if (isRestarting()) return restart() // The user has gone to another entry, which has cancelled the restart.
    const answer = state ? undefined : parseMiniProgramAnswer(location.hash)
    if (answer) {
      entryUser = currentEntry.user ?? ''
      replaceEntry(pagesOfEntry(), spareDepth() + 1)
      takeBack()
      return answer.deliver()
    }
    if (state) currentEntry = state as Entry
    else replaceEntry([...pagesOfEntry(), written()], currentEntry.spare)
    if (!finishMove) return onMove(pagesOfEntry(), hasUAVisualTransition)
    finishMove()
    if (!state) missed(pagesOfEntry().at(-1)!)
  })
  return pagesOfEntry()
}

/** An iPhone's back button skips entries that were added without a tap, so the next tap adds such an entry again. */
export function prepareEntryRenewal() {
  const entry = currentEntry
  if (os !== 'ios' || !entry.isUnasked || entryPosition() === 1) return
  entry.isUnasked = false
  return async () => {
    if (currentEntry !== entry) return
    const pages = pagesOfEntry()
    await moveToEntry(entryPosition() - 1)
    addEntry(pages, entry.spare)
  }
}

/** Outside pages in frames add their own entries, so one try may not be enough. */
export async function moveToEntry(goal: number, getPosition = entryPosition) {
  if (isRestarting()) return // Moving would cancel the restart.
  for (let tries = 0; tries < 5 && getPosition() !== goal; tries++) await moveBySteps(goal - getPosition())
  // A browser stores only about fifty entries, so the entries of an outside page may have pushed out the app's own.
  if (getPosition() > goal) replaceEntry(pagesOfEntry().slice(0, goal))
}

/**
 * A closed site leaves its entries behind, where the back button does nothing. This moves to the first of them. On an iPhone they stay,
 * because its browser forgets the app's data of that entry.
 */
export async function leaveSiteEntries() {
  const { navigation } = window
  const below = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - 1]
  if (os === 'ios' || isRestarting() || !below?.sameDocument) return
  await moveBySteps(-1)
  await moveBySteps(1)
}

/** The Navigation API doesn't count the entries of outside sites. With `inSite`, the steps include them. */
export function moveBySteps(steps: number, inSite = false) {
  return new Promise<void>((resolve) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const settle = () => {
      clearTimeout(timer)
      if (finishMove === settle) finishMove = undefined
      resolve()
    }
    finishMove = settle
    const { navigation } = window
    if (!navigation || inSite) {
      const settleAfter = (timers: number) => void (timer = setTimeout(() => timers > 1 ? settleAfter(timers - 1) : settle(), 50))
      settleAfter(10)
      return history.go(steps)
    }
    const settleSoon = () => void (timer = setTimeout(settle))
    const entry = navigation.entries()[navigation.currentEntry!.index + steps]
    if (!entry) return settle()
    // If the move fails, both promises reject.
    const { committed, finished } = navigation.traverseTo(entry.key)
    Promise.all([committed, finished]).then(settleSoon, settleSoon)
  })
}
