import { back } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { useIsOnTop } from './useIsOnTop'

/** Goes back, or where it is told, once the user has read why, unless they have moved on by themselves. */
export function useLeave(go: () => Promise<unknown> = back) {
  const isOnTop = useIsOnTop()
  return async (ms: number) => {
    await wait(ms)
    if (isOnTop()) await go()
  }
}
