import { ref } from 'vue'
import { useFailureReport } from '@/platform/pages'
import { timeSinceTap } from '@/platform/taps/hastyAnswers'
import { wait } from '@/platform/timers'

/** While the function runs, further taps do nothing. If it fails, the page reloads its data. */
export function runOnce<Args extends unknown[]>(run: (...args: Args) => unknown) {
  const busy = ref(false)
  const reportFailure = useFailureReport()
  async function once(...args: Args) {
    if (busy.value) return
    busy.value = true
    try {
      return await run(...args)
    } catch (error) {
      reportFailure()
      throw error
    } finally {
      busy.value = false
    }
  }
  return Object.defineProperty(once, 'busy', { get: () => busy.value }) as typeof once & { readonly busy: boolean }
}

/** The pause lasts until the user has stopped tapping, so that a quick series of taps changes the state only once. */
export const runToggle = <Args extends unknown[]>(run: (...args: Args) => unknown) => runOnce(async (...args: Args) => {
  await run(...args)
  for (let pause = 400; pause > 0; pause = 500 - timeSinceTap()) await wait(pause)
})
