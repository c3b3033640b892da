import { origin } from './sandbox'

import.meta.env.VITE_SERVER = origin

/** jsdom lays nothing out, so nothing comes into view by itself. */
class NeverVisible {
  observe() {}
  unobserve() {}
  disconnect() {}
}
Object.assign(globalThis, { IntersectionObserver: NeverVisible, ResizeObserver: NeverVisible })
Element.prototype.scrollTo = () => {}
