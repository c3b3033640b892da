import { ref } from 'vue'
import { useFailureReport } from '@/platform/pages'
import { wait } from '@/platform/timers'

/**
 * Wraps what a button does: while one run goes, a further tap does nothing. `busy` tells a template that it runs. After one
 * that fails the page's lists load again.
 */
export function runOnce<Args extends unknown[]>(run: (...args: Args) => unknown) {
  const busy = ref(false)
  const reportFailure = useFailureReport()
  async function once(...args: Args) {
    if (busy.value) return
    busy.value = true
    try {
      await run(...args)
    } catch (error) {
      reportFailure()
      throw error
    } finally {
      busy.value = false
    }
  }
  return Object.defineProperty(once, 'busy', { get: () => busy.value }) as typeof once & { readonly busy: boolean }
}

/** For a button whose next tap undoes what it did: a tap too many isn't meant to. */
export const runToggle = <Args extends unknown[]>(run: (...args: Args) => unknown) => runOnce(async (...args: Args) => {
  await run(...args)
  await wait(400)
})
