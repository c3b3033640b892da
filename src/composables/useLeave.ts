import { back, isInView, usePage } from '@/platform/pages'
import { wait } from '@/platform/timers'

/** Goes back, or where it is told, after so many ms to read why, unless the user has moved on, or is about to. */
export function useLeave(go: () => Promise<unknown> = back) {
  const page = usePage()
  return async (ms = 0) => {
    if (ms) await wait(ms)
    if (await isInView(page)) await go()
  }
}
