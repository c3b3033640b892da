/*
 * Builds the Vue transition hooks that slide a page's frame out to the right before it is removed.
 */
import type { TransitionHooks } from 'vue'
import type { Page } from './openPages'

const prefersNoMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

export function slideOut(page: Page): TransitionHooks<HTMLElement> {
  const hooks: TransitionHooks<HTMLElement> = {
    mode: undefined,
    persisted: false,
    beforeEnter() {},
    enter() {},
    leave(frame, remove) {
      // Vue keeps the frame in the document until `remove` runs, so without a slide it runs at
      // once.
      if (!page.slidesOut || !('animate' in frame) || prefersNoMotion()) return remove()
      frame.classList.remove('top')
      frame.inert = true
      frame.animate({ transform: 'translateX(100%)' }, { duration: 240, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' }).onfinish = remove
    },
    clone: () => hooks,
  }
  return hooks
}
