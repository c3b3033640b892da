import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import LatePart from './LatePart.vue'
import { loadForUser } from './release'

/** Makes a component whose file loads when it first shows. If that fails, a button in its place tries again. */
export function lateComponent<Part extends Component>(load: () => Promise<{ default: Part }>) {
  const retry = shallowRef<() => void>()
  return defineAsyncComponent({
    loader: async () => {
      retry.value = undefined
      return (await loadForUser(load)).default
    },
    loadingComponent: () => h(LatePart, { onRetry: retry.value }),
    onError: (_error, again) => void (retry.value = again),
  })
}
