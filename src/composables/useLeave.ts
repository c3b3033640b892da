import { back } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { useIsOnTop } from './useIsOnTop'

/** Goes back, or where it is told, after so many ms to read why, unless the user has moved on by themselves. */
export function useLeave(go: () => Promise<unknown> = back) {
  const isOnTop = useIsOnTop()
  return async (ms = 0) => {
    if (ms) await wait(ms)
    if (isOnTop()) await go()
  }
}
