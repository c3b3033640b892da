/** Keeps the focus for people who use a screen reader or a keyboard. */

/** Safari gives no focus to a button that is tapped. */
let tapped: HTMLElement | null = null
window.addEventListener('click', ({ target }) => {
  tapped = target instanceof Element ? target.closest<HTMLElement>('button, a, [tabindex]') : null
}, { capture: true })

const isNowhere = () => document.activeElement === document.body

/** Notes the focus when something opens. The answer is a function that gives it back, unless the user has moved it. */
export function keepFocus() {
  const place = isNowhere() ? tapped : document.activeElement as HTMLElement | null
  return () => {
    // A text field isn't focused, since that would open the phone's keyboard.
    const isLeft = isNowhere() || document.activeElement?.closest('[role=dialog]')
    if (isLeft && !place?.matches('input, textarea')) place?.focus({ preventScroll: true })
  }
}
