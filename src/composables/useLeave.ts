import { back, isInView, pageStack, redirect, refreshTopPage, usePage, type PageAddress } from '@/platform/pages'
import { noteClosedByItself } from '@/platform/pages/closedByItself'
import { wait } from '@/platform/timers'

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

/** If the list is the page below, the app goes back to it, so that the list isn't open twice. */
export const showInList = <Text extends string>(list: PageAddress<Text>) =>
  `/${pageStack.at(-2)?.path}` === list ? back() : redirect(list)
