/**
 * Which taps count. An impatient finger taps twice, and the second tap would hit what the first one has opened: a button
 * of the page that slides in, a key that took a button's place, the overlay that closes what has just opened.
 */
import { nextTick, ref } from 'vue'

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

/** Of two quick taps the second is meant for what the first one hit, not for what has come there since. */
const isOutrun = ({ clientX, clientY, timeStamp }: PointerEvent) => Boolean(last)
  && timeStamp - last!.timeStamp < patience
  && Math.hypot(clientX - last!.clientX, clientY - last!.clientY) < 30
  && document.elementFromPoint(last!.clientX, last!.clientY) !== hit

let ignored = false

function judge(event: Event) {
  // A script and a keyboard know what they hit.
  if (!event.isTrusted || (event.type === 'click' && !(event as MouseEvent).detail)) return
  if (event.type === 'pointerdown') {
    ignored = isMoving(event.target) || isOutrun(event as PointerEvent)
    if (!ignored) [last, hit] = [event as PointerEvent, event.target]
  } else if (event.type === 'click') ignored ||= isMoving(event.target) // it opened under the finger
  if (!ignored) return
  event.stopImmediatePropagation()
  if (event instanceof MouseEvent) event.preventDefault() // a touch may still scroll
}

export function watchTaps() {
  for (const name of ['pointerdown', 'touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click'])
    window.addEventListener(name, judge, { capture: true, passive: name.startsWith('touch') })
}
