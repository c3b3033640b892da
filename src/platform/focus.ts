/** People who use a screen reader or a keyboard need the focus back in its earlier place when a dialog closes. */

/** The element that was tapped last. Safari doesn't focus a button when it is tapped. */
let tapped: HTMLElement | null = null
window.addEventListener('click', ({ target }) => {
  tapped = target instanceof Element ? target.closest<HTMLElement>('button, a, [tabindex]') : null
}, { capture: true })

const isNothingFocused = () => document.activeElement === document.body

/** Remembers the focused element. Returns a function that gives the focus back to this element, unless the user has moved the focus. */
export function rememberFocus() {
  const place = isNothingFocused() ? tapped : document.activeElement as HTMLElement | null
  return () => {
    const mayMove = isNothingFocused() || document.activeElement?.closest('[role=dialog]')
    // A text field isn't focused, since that would open the phone's keyboard.
    if (mayMove && !place?.matches('input, textarea')) place?.focus({ preventScroll: true })
  }
}
