import { onAppEvent } from '@/platform/appEvents'

/** Returns a function that keeps failed work, such as an upload, and runs it when the same user signs in again. */
export function useRetryAfterLogin() {
  let stoppedWork: (() => unknown) | undefined
  onAppEvent('userReturned', () => {
    const run = stoppedWork
    stoppedWork = undefined
    run?.()
  })
  return (run: () => unknown) => void (stoppedWork = run)
}
