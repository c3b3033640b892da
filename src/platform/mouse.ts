/*
 * Swallows the click that ends a mouse drag of 10 pixels or more, before the page's elements get
 * it.
 */
import '@vant/touch-emulator'

let start: MouseEvent | undefined
window.addEventListener('mousedown', event => (start = event), true)
window.addEventListener('click', (event) => {
  // Clicks from the keyboard have `detail` 0 and pass.
  if (!start || !event.detail || Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) < 10) return
  event.stopImmediatePropagation()
  event.preventDefault()
}, true)
