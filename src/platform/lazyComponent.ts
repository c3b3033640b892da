import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import LazyPlaceholder from './LazyPlaceholder.vue'
import { loadModule } from './release'

/** Makes a component whose file loads when the component first shows. If loading fails, the user gets a button to try again. */
export function lazyComponent<Part extends Component>(load: () => Promise<{ default: Part }>) {
  const retry = shallowRef<() => void>()
  return defineAsyncComponent({
    loader: async () => {
      retry.value = undefined
      return (await loadModule(load)).default
    },
    loadingComponent: () => h(LazyPlaceholder, { onRetry: retry.value }),
    onError: (_error, again) => void (retry.value = again),
  })
}
