import { onAppEvent } from '@/platform/appEvents'

/** For what goes on without a tap, such as an upload: what the end of the session has stopped runs again once its user is back. */
export function useUserReturn() {
  let stopped: (() => unknown) | undefined
  onAppEvent('userReturned', () => {
    const run = stopped
    stopped = undefined
    run?.()
  })
  return (run: () => unknown) => void (stopped = run)
}
