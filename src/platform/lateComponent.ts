import { defineAsyncComponent, h, shallowRef, type Component } from 'vue'
import LatePart from './LatePart.vue'
import { loadForUser } from './release'

/** A part that comes when it is first shown. Where its file doesn't come, a button in its place asks for it again. */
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
