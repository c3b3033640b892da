import { onAppEvent } from '@/platform/appEvents'

/**
 * Returns a function that takes work, such as an upload, that has stopped because the session has ended. The work runs again when the same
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
