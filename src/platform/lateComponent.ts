import { defineAsyncComponent, type Component } from 'vue'
import LatePart from './LatePart.vue'

/** A part that comes when it is first shown. Where its file doesn't come, as without a network, it is asked for again. */
export const lateComponent = <Part extends Component>(load: () => Promise<{ default: Part }>) => defineAsyncComponent({
  loader: async () => (await load()).default,
  loadingComponent: LatePart,
  onError: (_error, retry) => void setTimeout(retry, 3000),
})
