/** Without this, a tap would do nothing if its target moves under the finger, because the browser then clicks only what is around it. */
let press: PointerEvent | undefined
let pressedElement: EventTarget | null = null
let pressedTop = 0
const topOf = (target: EventTarget | null) => target instanceof Element ? target.getBoundingClientRect().top : 0

const hasMovedAway = ({ target, clientX, clientY }: MouseEvent) => target !== pressedElement
  && pressedElement instanceof Element && (target as Element).contains(pressedElement)
  && Math.hypot(clientX - press!.clientX, clientY - press!.clientY) < 15
  && topOf(pressedElement) !== pressedTop
  && !pressedElement.closest(':disabled') // A click from a script would work even on a disabled button.

/** Returns true if the click went to the moved target instead. */
export function clickMovedTarget(event: PointerEvent) {
  if (event.type === 'pointerdown') [press, pressedElement, pressedTop] = [event, event.target, topOf(event.target)]
  if (event.type !== 'click' || !hasMovedAway(event)) return false
  pressedElement!.dispatchEvent(new MouseEvent('click', event))
  return true
}
