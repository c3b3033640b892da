/*
 * Lets people use the page by keyboard. A listener on the document sends Enter and space to
 * elements that act as buttons, arrow keys to tabs, options and calendar days, and Tab around the
 * open popup. Another on the window gets Escape first and closes the top popup, so handleKey
 * doesn't see a key that did this.
 */
import { closeTopPopup } from './pages/spareEntries'
import { isVisible, topPopup } from './topPopup'

/**
 * Native buttons, links and inputs are left out, since the browser handles their keys itself.
 */
const pressed = ['button', 'link', 'checkbox', 'radio', 'switch', 'tab', 'option', 'menuitem', 'gridcell']
  .map(role => `[role=${role}][tabindex]:not(button, a[href], input)`).join()

function press(event: KeyboardEvent) {
  const part = event.target as HTMLElement
  if (!part.matches(pressed)) return
  // Without this, space would also scroll the page.
  event.preventDefault()
  part.click()
}

const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }
const groups: Record<string, string> = { tab: '[role=tablist]', option: '[role=listbox]', gridcell: '.van-calendar' }

function choose(event: KeyboardEvent) {
  const chosen = (event.target as Element).closest<HTMLElement>('[role=tab], [role=option], .van-calendar [role=gridcell]')
  if (!chosen) return
  event.preventDefault()
  const role = chosen.getAttribute('role')!
  const isDay = role === 'gridcell'
  const all = chosen.closest(groups[role])!.querySelectorAll<HTMLElement>(`[role=${role}]:not([aria-disabled=true], [class*="--disabled"])`)
  // Up and Down move by seven enabled days, so ArrowUp goes from index 10 to 3.
  const step = steps[event.key] * (isDay && /Up|Down/.test(event.key) ? 7 : 1)
  const next = [...all][[...all].indexOf(chosen) + step]
  // A tab or option is chosen as the focus reaches it, but a day only gets the focus. Past either
  // end, next is undefined and nothing moves.
  if (!isDay) next?.click()
  next?.focus({ preventScroll: role === 'option' })
}

const reachable = ':is(a[href], button, input, select, textarea, iframe, [tabindex="0"]):not(:disabled, [inert] *)'

function stayInside(event: KeyboardEvent) {
  const popup = topPopup()
  if (!popup) return
  const stops = [...popup.querySelectorAll<HTMLElement>(reachable)].filter(isVisible)
  const [first, last] = event.shiftKey ? [stops.at(-1), stops[0]] : [stops[0], stops.at(-1)]
  const { activeElement } = document
  // Only at an end does the code move the focus: with stops a, b and c, Tab on c goes to a, and
  // Shift+Tab on a goes to c. Elsewhere the browser moves it.
  const isAtEnd = !popup.contains(activeElement) || activeElement === last || (event.shiftKey && activeElement === popup)
  if (!isAtEnd && stops.length) return
  event.preventDefault();
  // A popup with nothing to focus takes the focus itself, so that Tab can't reach the page behind
  // it.
  (first ?? popup).focus()
}

function handleKey(event: KeyboardEvent) {
  const { key, isComposing, defaultPrevented } = event
  if (isComposing || defaultPrevented || !(event.target instanceof Element)) return
  if (key === 'Enter' || key === ' ') press(event)
  else if (key in steps) choose(event)
  else if (key === 'Tab') stayInside(event)
}

export function watchKeys() {
  document.addEventListener('keydown', handleKey)
  // This must run before a dialog handles the key itself.
  window.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.isComposing || !closeTopPopup()) return
    event.stopPropagation()
    event.preventDefault() // Otherwise the browser would take the key for a press of back, and another popup would close too.
  }, { capture: true })
}
