import { ref, shallowRef } from 'vue'
import type { ApiError } from '@/api/request'

export type LoadStatus = 'loading' | 'ready' | 'failed'

/**
 * Loads what a screen shows. Of several runs the latest one counts, whatever the order of their answers. What is `known`
 * of it already shows until the first one.
 */
export function useLoader<Args extends unknown[], Data>(ask: (...args: Args) => Promise<Data>, known?: Data) {
  const data = shallowRef(known)
  const status = ref<LoadStatus>('loading')
  /** Why the latest run has failed. */
  const error = shallowRef<Partial<ApiError>>()
  let latest = 0

  async function load(...args: Args) {
    const run = ++latest
    status.value = 'loading'
    try {
      const answer = await ask(...args)
      if (run !== latest) return
      data.value = answer
      status.value = 'ready'
    } catch (reason) {
      if (run !== latest) return
      console.warn('at composables/useLoader: load failed', reason)
      error.value = reason as Partial<ApiError>
      status.value = 'failed'
    }
  }

  return { data, status, error, load }
}
