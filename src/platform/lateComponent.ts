import { defineAsyncComponent, type Component } from 'vue'
import LatePart from './LatePart.vue'
import { isReplaced } from './release'

/**
 * A part that comes when it is first shown. Where its file doesn't come, as without a network, it is asked for again, unless a
 * newer release has none like it.
 */
export const lateComponent = <Part extends Component>(load: () => Promise<{ default: Part }>) => defineAsyncComponent({
  loader: async () => (await load()).default,
  loadingComponent: LatePart,
  onError: async (_error, retry, fail) => void (await isReplaced() ? fail() : setTimeout(retry, 3000)),
})
