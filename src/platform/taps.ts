/**
 * Ignores accidental taps. If the user taps twice, the second tap could hit something that the first one has just opened, such as a button
 * of the next page or the overlay that closes a popup.
 */
import { nextTick, ref } from 'vue'
import { debounce } from './timers'

/** In ms. If the user taps the same spot twice within this time, the second tap may be an accident. */
const doubleTapTime = 600
/** In ms. */
const slideTime = 250

/** True while a page slides in. During this time, an invisible layer over the page catches the taps. */
export const areTapsBlocked = ref(false)
let release: ReturnType<typeof setTimeout>

export async function blockTaps() {
  areTapsBlocked.value = true
  await nextTick() // a large page needs a moment before it begins to slide
  clearTimeout(release)
  release = setTimeout(() => (areTapsBlocked.value = false), slideTime)
}

const moving = ':is([class*="-enter-active"], [class*="-leave-active"])'
/** Whether the element is part of a popup that is just opening or closing. The overlay behind the popup counts too. */
const isMoving = (target: EventTarget | null) =>
  target instanceof Element && Boolean(target.closest(`${moving}, .van-overlay:has(+ ${moving})`))

/** The latest press that counted, and the element that it hit. */
let lastPress: PointerEvent | undefined
let pressedElement: EventTarget | null = null
/** The distance of this element from the top of the screen at that moment, in px. */
let pressedTop = 0
const topOf = (target: EventTarget | null) => target instanceof Element ? target.getBoundingClientRect().top : 0

/** Whether this is the second of two quick taps on the same spot, and another element has appeared there since the first. */
const hitsNewElement = ({ clientX, clientY, timeStamp }: PointerEvent) => Boolean(lastPress)
  && timeStamp - lastPress!.timeStamp < doubleTapTime
  && Math.hypot(clientX - lastPress!.clientX, clientY - lastPress!.clientY) < 30
  && document.elementFromPoint(lastPress!.clientX, lastPress!.clientY) !== pressedElement

/**
 * Whether the page has moved while the user was pressing a button. This happens when a field shows its error because the user has left it.
 * The click would then miss the button, so the app sends it to the button again.
 */
const hasMovedAway = ({ target, clientX, clientY }: MouseEvent) => target !== pressedElement
  && pressedElement instanceof Element && (target as Element).contains(pressedElement)
  && Math.hypot(clientX - lastPress!.clientX, clientY - lastPress!.clientY) < 15
  && topOf(pressedElement) !== pressedTop
  && !pressedElement.closest(':disabled') // A click from a script would work even on a disabled button.

let isPressed = false
/**
 * Remembers for a moment that the user has pressed something. A popup that closes in this moment was closed by the user. Any other popup
 * has closed by itself.
 */
export function notePress() {
  isPressed = true
  setTimeout(() => (isPressed = false))
}

/** True for a moment after a popup has closed by itself. If the user presses back now, they wanted to close that popup, not the page. */
export const hasClosedByItself = ref(false)
const forgetSoon = debounce(() => (hasClosedByItself.value = false), doubleTapTime)
export function noteClosedByItself() {
  if (isPressed) return
  hasClosedByItself.value = true
  forgetSoon()
}

let ignored = false

function filterTap(event: Event) {
  // Clicks from scripts and keyboards always count.
  if (!event.isTrusted || (event.type === 'click' && !(event as MouseEvent).detail)) return
  if (event.type === 'pointerdown') {
    ignored = isMoving(event.target) || hitsNewElement(event as PointerEvent)
    if (!ignored) [lastPress, pressedElement, pressedTop] = [event as PointerEvent, event.target, topOf(event.target)]
  } else if (event.type === 'click') ignored ||= isMoving(event.target) // A popup has opened under the finger.
  const missed = !ignored && event.type === 'click' && hasMovedAway(event as MouseEvent)
  if (!ignored && !missed) return
  event.stopImmediatePropagation()
  if (event instanceof MouseEvent) event.preventDefault() // Touch events keep their usual effect, so that the user can still scroll.
  if (missed) pressedElement!.dispatchEvent(new MouseEvent('click', event))
}

export function watchTaps() {
  for (const name of ['pointerdown', 'touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click'])
    window.addEventListener(name, filterTap, { capture: true, passive: name.startsWith('touch') })
  for (const name of ['click', 'keydown']) window.addEventListener(name, notePress, { capture: true })
  // Once the user has tapped the page, the next press of back is meant for the page.
  onPageTap(() => (hasClosedByItself.value = false))
}

/** The listener runs for taps on a page, except on its back button. */
export const onPageTap = (listener: () => void) => window.addEventListener('click', ({ target }) => {
  if (target instanceof Element && target.closest('.page') && !target.closest('.van-nav-bar__left, .me-back')) listener()
}, { capture: true })
