import { onAppEvent } from '@/platform/appEvents'

/**
 * Repeats work, such as an upload, that failed because the session had ended. Pass the work to the returned function. It runs once the same
 * user has signed in again.
 */
export function useRetryAfterLogin() {
  let stoppedWork: (() => unknown) | undefined
  onAppEvent('userReturned', () => {
    const run = stoppedWork
    stoppedWork = undefined
    run?.()
  })
  return (run: () => unknown) => void (stoppedWork = run)
}
