import { back } from '@/platform/pages'
import { useIsOnTop } from './useIsOnTop'
import { wait } from './wait'

/** Goes back once the user has read why, unless they have moved on by themselves. */
export function useLeave() {
  const isOnTop = useIsOnTop()
  return async (ms: number) => {
    await wait(ms)
    if (isOnTop()) await back()
  }
}
