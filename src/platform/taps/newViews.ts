/** Without this, the second tap of a double tap would press something that the first tap has just opened. */
import { nextTick, ref } from 'vue'
import { debounce } from '../timers'

export const doubleTapTime = 600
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

/** Browsers put each translated text into new `font` elements. These aren't new views. */
const withoutTranslation = (target: EventTarget | null) => target instanceof Element ? target.closest(':not(font)') : target

let lastPress: PointerEvent | undefined
let pressedElement: EventTarget | null = null

const isOnNewElement = ({ clientX, clientY, timeStamp }: PointerEvent) => Boolean(lastPress)
  && (timeStamp - lastPress!.timeStamp < doubleTapTime || timeStamp - standsSince < reactionTime)
  && Math.hypot(clientX - lastPress!.clientX, clientY - lastPress!.clientY) < 30
  && withoutTranslation(document.elementFromPoint(lastPress!.clientX, lastPress!.clientY)) !== pressedElement

export function hitsNewView(event: PointerEvent) {
  if (event.type === 'click') return isMoving(event.target) // A popup has opened under the finger.
  if (event.type !== 'pointerdown') return false
  if (isMoving(event.target) || isOnNewElement(event)) return true
  ;[lastPress, pressedElement] = [event, withoutTranslation(event.target)]
  return false
}
