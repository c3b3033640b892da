let tapped: HTMLElement | null = null
window.addEventListener('click', ({ target }) => {
  tapped = target instanceof Element ? target.closest<HTMLElement>('button, a, [tabindex]') : null
}, { capture: true })

const isNothingFocused = () => document.activeElement === document.body

export function rememberFocus() {
  const place = isNothingFocused() ? tapped : document.activeElement as HTMLElement | null
  return () => {
    const mayMove = isNothingFocused() || document.activeElement?.closest('[role=dialog]')
    // A read-only field that opens a picker is inside a button.
    const control = place?.closest<HTMLElement>('[role=button]') ?? place
    // A focused text field would open the phone's keyboard.
    if (mayMove && !control?.matches('input, textarea')) control?.focus({ preventScroll: true })
  }
}
