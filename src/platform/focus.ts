let tapped: HTMLElement | null = null
window.addEventListener('click', ({ target }) => {
  tapped = target instanceof Element ? target.closest<HTMLElement>('button, a, [tabindex]') : null
}, { capture: true })

const isNothingFocused = () => document.activeElement === document.body

export function rememberFocus() {
  const place = isNothingFocused() ? tapped : document.activeElement as HTMLElement | null
  return () => {
    const mayMove = isNothingFocused() || document.activeElement?.closest('[role=dialog]')
    // A focused text field would open the phone's keyboard.
    if (mayMove && !place?.matches('input, textarea')) place?.focus({ preventScroll: true })
  }
}
