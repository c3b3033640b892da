import { back, isInView, pageStack, redirect, reportOutdated, usePage, type PageAddress } from '@/platform/pages'
import { vanish } from '@/platform/taps'
import { wait } from '@/platform/timers'

/**
 * Goes back, or where it is told, after so many ms to read why, unless the user has moved on, or is about to: then the page
 * that they see now catches up with what was done here. Answers whether it has gone: what `go` has looked up may have taken too
 * long, which it answers as false.
 */
export function useLeave(go: () => Promise<unknown> = back) {
  const page = usePage()
  return async (ms = 0) => {
    if (ms) await wait(ms)
    const isHere = await isInView(page)
    if (!isHere) reportOutdated()
    else vanish()
    return isHere && await go() !== false
  }
}

/** Leads to the list that shows what was sent. Who has come from there goes back to it, or would find it below itself. */
export const showIn = <Text extends string>(list: PageAddress<Text>) =>
  `/${pageStack.at(-2)?.path}` === list ? back() : redirect(list)
