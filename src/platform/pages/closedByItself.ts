/** Without this, users who press back just as a popup closes by itself would leave the page below it too. */
import { ref } from 'vue'
import { onPageTap } from '../taps'
import { doubleTapTime } from '../taps/newViews'
import { debounce } from '../timers'

let isPressed = false
/** If something closes in the next moment, the user has closed it. Taps and keys are noted without this. */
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

/** Call this after `watchTaps`, because ignored taps close nothing. */
export function watchPresses() {
  for (const name of ['click', 'keydown']) window.addEventListener(name, notePress, { capture: true })
  onPageTap(() => (hasClosedByItself.value = false))
}
