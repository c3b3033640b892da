import { ref } from 'vue'

/** Wraps what a button does: while one run goes, a further tap does nothing. `busy` tells a template that it runs. */
export function runOnce<Args extends unknown[]>(run: (...args: Args) => unknown) {
  const busy = ref(false)
  async function once(...args: Args) {
    if (busy.value) return
    busy.value = true
    try {
      await run(...args)
    } finally {
      busy.value = false
    }
  }
  return Object.defineProperty(once, 'busy', { get: () => busy.value }) as typeof once & { readonly busy: boolean }
}
