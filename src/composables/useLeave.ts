import { back, isInView, pageStack, redirect, refreshTopPage, usePage, type PageAddress } from '@/platform/pages'
import { noteClosedByItself } from '@/platform/taps'
import { wait } from '@/platform/timers'

/**
 * Returns a function that waits `ms`, and then leaves the page with `go`. By default it goes back. If the user has left the page already,
 * the page that they see now loads its data again instead. The function returns whether it has left the page. `go` may return false to say
 * that it hasn't.
 */
export function useLeave(go: () => Promise<unknown> = back) {
  const page = usePage()
  return async (ms = 0) => {
    if (ms) await wait(ms)
    const isHere = await isInView(page)
    if (!isHere) refreshTopPage()
    else noteClosedByItself()
    return isHere && await go() !== false
  }
}

/** Opens the list with the new record. If that list is the page right below, the app goes back to it, so that it isn't open twice. */
export const showInList = <Text extends string>(list: PageAddress<Text>) =>
  `/${pageStack.at(-2)?.path}` === list ? back() : redirect(list)
