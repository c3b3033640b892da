import { back, isInView, pageStack, redirect, refreshTopPage, usePage, type PageAddress } from '@/platform/pages'
import { noteClosedByItself } from '@/platform/taps'
import { wait } from '@/platform/timers'

/**
 * Returns a function that waits `ms`, leaves the page, and returns true. If the user has left the page earlier, it returns false, and the
 * page that they see now loads its data again. `go` opens the next page, or returns false if this page stays. By default it goes back.
 */
export function useLeave(go: () => Promise<unknown> = back) {
  const page = usePage()
  return async (ms = 0) => {
    if (ms) await wait(ms)
    const isHere = await isInView(page)
    if (!isHere) refreshTopPage()
    else noteClosedByItself() // If the user presses back at this moment, they mean this page, not the next one.
    return isHere && await go() !== false
  }
}

/** Opens the list with the new record. If that list is the page right below, the app goes back to it, so that it isn't open twice. */
export const showInList = <Text extends string>(list: PageAddress<Text>) =>
  `/${pageStack.at(-2)?.path}` === list ? back() : redirect(list)
