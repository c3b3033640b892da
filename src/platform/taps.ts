/** Ignores the second tap of a double tap, because it could hit something that the first tap has just opened. */
import { nextTick, ref } from 'vue'
import { debounce } from './timers'

const doubleTapTime = 600
const slideTime = 250
/** The user can see a page or popup while it slides in. To react to it takes them at least this much longer. */
const reactionTime = 100

export const areTapsBlocked = ref(false)
let release: ReturnType<typeof setTimeout>

export async function blockTaps() {
  areTapsBlocked.value = true
  followNewView()
  await nextTick()
  // A large page needs a moment before it begins to slide.
  requestAnimationFrame(() => requestAnimationFrame(() => {
    clearTimeout(release)
    release = setTimeout(() => (areTapsBlocked.value = false), slideTime)
  }))
}

const moving = ':is([class*="-enter-active"], [class*="-leave-active"])'
const isMoving = (target: EventTarget | null) => target instanceof Element
  && Boolean(target.closest(moving) ?? target.closest('.van-overlay')?.nextElementSibling?.matches(moving))

let standsSince = 0
/** Some phones may take the times of taps from another clock. So these are compared with `standsSince` only for a moment. */
const forgetNewView = debounce(() => {
  if (standsSince !== Infinity) standsSince = 0
}, doubleTapTime)
/** Call this when a page or popup opens. A slow phone shows it much later, and until then the user goes on tapping what was there. */
export function followNewView() {
  standsSince = Infinity
  requestAnimationFrame(() => {
    if (areTapsBlocked.value || document.querySelector(`.van-popup${moving}`)) return followNewView()
    standsSince = performance.now()
    forgetNewView()
  })
}

let lastPress: PointerEvent | undefined
let pressedElement: EventTarget | null = null
let pressedTop = 0
const topOf = (target: EventTarget | null) => target instanceof Element ? target.getBoundingClientRect().top : 0

const hitsNewElement = ({ clientX, clientY, timeStamp }: PointerEvent) => Boolean(lastPress)
  && (timeStamp - lastPress!.timeStamp < doubleTapTime || timeStamp - standsSince < reactionTime)
  && Math.hypot(clientX - lastPress!.clientX, clientY - lastPress!.clientY) < 30
  && document.elementFromPoint(lastPress!.clientX, lastPress!.clientY) !== pressedElement

const hasMovedAway = ({ target, clientX, clientY }: MouseEvent) => target !== pressedElement
  && pressedElement instanceof Element && (target as Element).contains(pressedElement)
  && Math.hypot(clientX - lastPress!.clientX, clientY - lastPress!.clientY) < 15
  && topOf(pressedElement) !== pressedTop
  && !pressedElement.closest(':disabled') // A click from a script would work even on a disabled button.

let calmSince = -doubleTapTime
/** Call this when a question that needs calm appears. It counts as a tap, because the app misses those in outside pages and other apps. */
export const awaitCalm = () => void (calmSince = performance.now())
/** In ms. Ignored taps count too. */
export const timeSinceTap = () => performance.now() - calmSince
const isHasty = ({ target, timeStamp }: PointerEvent) => timeStamp - calmSince < doubleTapTime
  && target instanceof Element && Boolean(target.closest('.needs-calm .van-dialog__confirm'))

let isPressed = false
export function notePress() {
  isPressed = true
  setTimeout(() => (isPressed = false))
}

/** True for a moment after a popup has closed by itself. If the user presses back then, the press was meant for the popup. */
export const hasClosedByItself = ref(false)
const forgetSoon = debounce(() => (hasClosedByItself.value = false), doubleTapTime)
export function noteClosedByItself() {
  if (isPressed) return
  hasClosedByItself.value = true
  forgetSoon()
}

let ignored = false

function filterTap(event: Event) {
  // Clicks from scripts and keyboards are never ignored. After an ignored `pointerdown`, older browsers set only the `pointerType`.
  const { isTrusted, detail, pointerType } = event as PointerEvent
  if (!isTrusted || (event.type === 'click' && !detail && !pointerType)) return
  if (event.type === 'pointerdown') {
    ignored = isMoving(event.target) || hitsNewElement(event as PointerEvent) || isHasty(event as PointerEvent)
    calmSince = event.timeStamp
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
  onPageTap(() => (hasClosedByItself.value = false))
}

export const onPageTap = (listener: () => void) => window.addEventListener('click', ({ target }) => {
  if (target instanceof Element && target.closest('.page') && !target.closest('.van-nav-bar__left, .me-back')) listener()
}, { capture: true })
