import { isHastyAnswer } from './hastyAnswers'
import { clickMovedTarget } from './movedTargets'
import { hitsNewView } from './newViews'

/**
 * Each event of a tap goes through these filters until one returns true. Then the page doesn't see the rest of the tap. The first filter
 * must see all taps, and the last one only those that count.
 */
const filters: ((event: PointerEvent) => boolean)[] = [isHastyAnswer, hitsNewView, clickMovedTarget]
let isIgnored = false

function filterTap(event: Event) {
  // Clicks from scripts and keyboards are never ignored. After an ignored `pointerdown`, older browsers set only the `pointerType`.
  const { isTrusted, detail, pointerType } = event as PointerEvent
  if (!isTrusted || (event.type === 'click' && !detail && !pointerType)) return
  if (event.type === 'pointerdown') isIgnored = false
  isIgnored ||= filters.some(filter => filter(event as PointerEvent))
  if (!isIgnored) return
  event.stopImmediatePropagation()
  if (event instanceof MouseEvent) event.preventDefault() // Touch events keep their usual effect, so that the user can still scroll.
}

export function watchTaps() {
  for (const name of ['pointerdown', 'touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click'])
    window.addEventListener(name, filterTap, { capture: true, passive: name.startsWith('touch') })
}

/** Taps on a page's back button don't count, and neither do ignored taps. */
export const onPageTap = (listener: () => void) => window.addEventListener('click', ({ target }) => {
  if (target instanceof Element && target.closest('.page') && !target.closest('.van-nav-bar__left, .me-back')) listener()
}, { capture: true })
