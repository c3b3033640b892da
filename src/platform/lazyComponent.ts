/*
 * Wraps a Vue component that is imported on demand, so that a placeholder stands in while it loads
 * and, after a failure, receives Vue's retry callback as onRetry.
 */
import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import LazyPlaceholder from './LazyPlaceholder.vue'
import { loadModule } from './release'

export function lazyComponent<Part extends Component>(load: () => Promise<{ default: Part }>) {
  const retry = shallowRef<() => void>()
  return defineAsyncComponent({
    loader: async () => {
      // Takes the callback away from the placeholder while a new try runs.
      retry.value = undefined
      return (await loadModule(load)).default
    },
    loadingComponent: () => h(LazyPlaceholder, { onRetry: retry.value }),
    onError: (_error, again) => void (retry.value = again),
  })
}
