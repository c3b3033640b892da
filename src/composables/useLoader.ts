import { ref, shallowRef } from 'vue'
import type { ApiError } from '@/api/request'

export type LoadStatus = 'loading' | 'ready' | 'failed'

/**
 * Loads what a screen shows. Of several runs the latest one counts, whatever the order of their answers, and who waits for an
 * earlier one waits for it. What is `known` already shows until the first one.
 */
export function useLoader<Args extends unknown[], Data>(ask: (...args: Args) => Promise<Data>, known?: Data) {
  const data = shallowRef(known)
  const status = ref<LoadStatus>('loading')
  /** Why the latest run has failed. */
  const error = shallowRef<Partial<ApiError>>()
  let count = 0
  let latest: Promise<void>

  async function run(...args: Args): Promise<void> {
    const own = ++count
    status.value = 'loading'
    try {
      const answer = await ask(...args)
      if (own !== count) return latest
      data.value = answer
      status.value = 'ready'
    } catch (reason) {
      if (own !== count) return latest
      console.warn('at composables/useLoader: load failed', reason)
      error.value = reason as Partial<ApiError>
      status.value = 'failed'
    }
  }
  const load = (...args: Args) => (latest = run(...args))

  return { data, status, error, load }
}
