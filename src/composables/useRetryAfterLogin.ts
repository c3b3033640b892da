import { onAppEvent } from '@/platform/appEvents'

/**
 * Returns a function for work that runs without a tap, such as an upload. If the session ends during the work, pass it to this function: it
 * runs again when the same user has signed in again.
 */
export function useRetryAfterLogin() {
  let stopped: (() => unknown) | undefined
  onAppEvent('userReturned', () => {
    const run = stopped
    stopped = undefined
    run?.()
  })
  return (run: () => unknown) => void (stopped = run)
}
