import { back, isInView, pageStack, redirect, reportOutdated, usePage, type PageAddress } from '@/platform/pages'
import { noteClosedByItself } from '@/platform/taps'
import { wait } from '@/platform/timers'

/**
 * Returns a function that leaves the page, by default back, after `ms`. If the user has left already, the page that they see now
 * loads again instead. It returns whether it has left: `go` returns false if the user has moved on while it was looking something up.
 */
export function useLeave(go: () => Promise<unknown> = back) {
  const page = usePage()
  return async (ms = 0) => {
    if (ms) await wait(ms)
    const isHere = await isInView(page)
    if (!isHere) reportOutdated()
    else noteClosedByItself()
    return isHere && await go() !== false
  }
}

/** Leads to the list that shows the new record: back if the list lies right below, so that it isn't open twice. */
export const showIn = <Text extends string>(list: PageAddress<Text>) =>
  `/${pageStack.at(-2)?.path}` === list ? back() : redirect(list)
