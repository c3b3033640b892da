import { ref } from 'vue'
import { useFailureReport } from '@/platform/pages'
import { wait } from '@/platform/timers'

/**
 * Wraps the function of a button, so that further taps do nothing while the function runs. If the function fails, the page reloads its
 * data.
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

/** Wraps the function of a switch, such as a like, so that a double tap doesn't undo the first tap. */
export const runToggle = <Args extends unknown[]>(run: (...args: Args) => unknown) => runOnce(async (...args: Args) => {
  await run(...args)
  await wait(400)
})
