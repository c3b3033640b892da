/**
 * Ignores taps that weren't meant. If the user taps twice, the second tap would hit what the first one has opened, such as a button
 * of the next page or the overlay that closes a popup.
 */
import { nextTick, ref } from 'vue'
import { debounce } from './timers'

/** Two taps on one spot within this time, in ms, count as one. */
const patience = 600
const slideTime = 250

/** True while a page slides in. A shield over it takes the taps. */
export const tapsAreHeld = ref(false)
let release: ReturnType<typeof setTimeout>

export async function holdTaps() {
  tapsAreHeld.value = true
  await nextTick() // a large page takes its time before it begins to slide
  clearTimeout(release)
  release = setTimeout(() => (tapsAreHeld.value = false), slideTime)
}

const moving = ':is([class*="-enter-active"], [class*="-leave-active"])'
/** Whether the element is opening or closing. An overlay moves as long as its popup does. */
const isMoving = (target: EventTarget | null) =>
  target instanceof Element && Boolean(target.closest(`${moving}, .van-overlay:has(+ ${moving})`))

let last: PointerEvent | undefined
let hit: EventTarget | null = null
/** The position of that element on the screen. */
let place = 0
const placeOf = (target: EventTarget | null) => target instanceof Element ? target.getBoundingClientRect().top : 0

/** Whether this is a second quick tap on a place where another element has come since. */
const isOutrun = ({ clientX, clientY, timeStamp }: PointerEvent) => Boolean(last)
  && timeStamp - last!.timeStamp < patience
  && Math.hypot(clientX - last!.clientX, clientY - last!.clientY) < 30
  && document.elementFromPoint(last!.clientX, last!.clientY) !== hit

/**
 * Whether the page has moved under the finger. This happens when a field is left and shows its error. Then the click goes to the
 * element that was pressed.
 */
const hasSlipped = ({ target, clientX, clientY }: MouseEvent) => target !== hit
  && hit instanceof Element && (target as Element).contains(hit)
  && Math.hypot(clientX - last!.clientX, clientY - last!.clientY) < 15
  && placeOf(hit) !== place
  && !hit.closest(':disabled') // A disabled button would react to this click.

let isPressed = false
/** Notes a press for a moment. Popups that close during it were closed by the user, others close by themselves. */
export function press() {
  isPressed = true
  setTimeout(() => (isPressed = false))
}

/** Something has just closed by itself. A press of back was meant for that, not for the page. */
export const hasClosedByItself = ref(false)
const forgetSoon = debounce(() => (hasClosedByItself.value = false), patience)
export function noteClosedByItself() {
  if (isPressed) return
  hasClosedByItself.value = true
  forgetSoon()
}

let ignored = false

function judge(event: Event) {
  // Clicks from scripts and keyboards always count.
  if (!event.isTrusted || (event.type === 'click' && !(event as MouseEvent).detail)) return
  if (event.type === 'pointerdown') {
    ignored = isMoving(event.target) || isOutrun(event as PointerEvent)
    if (!ignored) [last, hit, place] = [event as PointerEvent, event.target, placeOf(event.target)]
  } else if (event.type === 'click') ignored ||= isMoving(event.target) // The element has opened under the finger.
  const slipped = !ignored && event.type === 'click' && hasSlipped(event as MouseEvent)
  if (!ignored && !slipped) return
  event.stopImmediatePropagation()
  if (event instanceof MouseEvent) event.preventDefault() // A touch may still scroll.
  if (slipped) hit!.dispatchEvent(new MouseEvent('click', event))
}

export function watchTaps() {
  for (const name of ['pointerdown', 'touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click'])
    window.addEventListener(name, judge, { capture: true, passive: name.startsWith('touch') })
  for (const name of ['click', 'keydown']) window.addEventListener(name, press, { capture: true })
  // After another tap, the next press of back is meant for the page.
  onPageTap(() => (hasClosedByItself.value = false))
}

/** The listener runs for taps on a page, except on its back button. */
export const onPageTap = (listener: () => void) => window.addEventListener('click', ({ target }) => {
  if (target instanceof Element && target.closest('.page') && !target.closest('.van-nav-bar__left, .me-back')) listener()
}, { capture: true })
