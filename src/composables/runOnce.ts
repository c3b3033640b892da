import { ref } from 'vue'
import { useFailureReport } from '@/platform/pages'
import { wait } from '@/platform/timers'

/**
 * Wraps the function of a button, so that further taps do nothing while it runs. `busy` is true during that time. If the function fails,
 * the page loads its data again, since other users may have changed it.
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

/**
 * Wraps the function of a switch, such as a like. A second tap right after the first one does nothing, since it would undo the first one by
 * mistake.
 */
export const runToggle = <Args extends unknown[]>(run: (...args: Args) => unknown) => runOnce(async (...args: Args) => {
  await run(...args)
  await wait(400)
})
