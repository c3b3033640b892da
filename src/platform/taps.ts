/**
 * Which taps count. An impatient finger taps twice, and the second tap would hit what the first one has opened: a button
 * of the page that slides in, a key that took a button's place, the overlay that closes what has just opened.
 */
import { nextTick, ref } from 'vue'
import { debounce } from './timers'

/** Two taps on one spot within this time, in ms, may be one decision. */
const patience = 600
const slideTime = 250

/** A page is coming into view; a shield over it takes the taps until it stands. */
export const tapsAreHeld = ref(false)
let release: ReturnType<typeof setTimeout>

export async function holdTaps() {
  tapsAreHeld.value = true
  await nextTick() // a large page takes its time before it begins to slide
  clearTimeout(release)
  release = setTimeout(() => (tapsAreHeld.value = false), slideTime)
}

const moving = ':is([class*="-enter-active"], [class*="-leave-active"])'
/** Whatever opens or closes by a transition; an overlay stands when its popup does. */
const isMoving = (target: EventTarget | null) =>
  target instanceof Element && Boolean(target.closest(`${moving}, .van-overlay:has(+ ${moving})`))

let last: PointerEvent | undefined
let hit: EventTarget | null = null
/** How high on the screen that stood. */
let place = 0
const placeOf = (target: EventTarget | null) => target instanceof Element ? target.getBoundingClientRect().top : 0

/** Of two quick taps the second is meant for what the first one hit, not for what has come there since. */
const isOutrun = ({ clientX, clientY, timeStamp }: PointerEvent) => Boolean(last)
  && timeStamp - last!.timeStamp < patience
  && Math.hypot(clientX - last!.clientX, clientY - last!.clientY) < 30
  && document.elementFromPoint(last!.clientX, last!.clientY) !== hit

/**
 * A field says what is wrong with it when it is left, which moves the page below it. A finger that was still means what it
 * pressed; the browser would click whatever holds both that and what is there by now.
 */
const hasSlipped = ({ target, clientX, clientY }: MouseEvent) => target !== hit
  && hit instanceof Element && (target as Element).contains(hit)
  && Math.hypot(clientX - last!.clientX, clientY - last!.clientY) < 15
  && placeOf(hit) !== place
  && !hit.closest(':disabled') // it would hear a click of ours

let isPressed = false
/** What comes of a press at once is the user's doing; whatever else closes does so by itself. */
export function press() {
  isPressed = true
  setTimeout(() => (isPressed = false))
}

/** Something has just closed by itself: who presses back now means that, not what lay below it. */
export const hasClosedByItself = ref(false)
const forgetSoon = debounce(() => (hasClosedByItself.value = false), patience)
export function noteClosedByItself() {
  if (isPressed) return
  hasClosedByItself.value = true
  forgetSoon()
}

let ignored = false

function judge(event: Event) {
  // A script and a keyboard know what they hit.
  if (!event.isTrusted || (event.type === 'click' && !(event as MouseEvent).detail)) return
  if (event.type === 'pointerdown') {
    ignored = isMoving(event.target) || isOutrun(event as PointerEvent)
    if (!ignored) [last, hit, place] = [event as PointerEvent, event.target, placeOf(event.target)]
  } else if (event.type === 'click') ignored ||= isMoving(event.target) // it opened under the finger
  const slipped = !ignored && event.type === 'click' && hasSlipped(event as MouseEvent)
  if (!ignored && !slipped) return
  event.stopImmediatePropagation()
  if (event instanceof MouseEvent) event.preventDefault() // a touch may still scroll
  if (slipped) hit!.dispatchEvent(new MouseEvent('click', event))
}

export function watchTaps() {
  for (const name of ['pointerdown', 'touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click'])
    window.addEventListener(name, judge, { capture: true, passive: name.startsWith('touch') })
  for (const name of ['click', 'keydown']) window.addEventListener(name, press, { capture: true })
  // Who goes on with something else has seen what closed.
  onPageTap(() => (hasClosedByItself.value = false))
}

/** Hears of what is tapped on a page itself, and not on its way back. */
export const onPageTap = (listener: () => void) => window.addEventListener('click', ({ target }) => {
  if (target instanceof Element && target.closest('.page') && !target.closest('.van-nav-bar__left, .me-back')) listener()
}, { capture: true })
