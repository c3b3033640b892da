/** Where somebody is who listens, or uses keys. */

/** Safari gives no focus to a button that is tapped. */
let tapped: HTMLElement | null = null
window.addEventListener('click', ({ target }) => {
  tapped = target instanceof Element ? target.closest<HTMLElement>('button, a, [tabindex]') : null
}, { capture: true })

const isNowhere = () => document.activeElement === document.body

/** What opens takes them away from here; what is answered brings them back, unless they have gone elsewhere by themselves. */
export function keepFocus() {
  const place = isNowhere() ? tapped : document.activeElement as HTMLElement | null
  return () => {
    // A field would open the phone's keyboard.
    const isLeft = isNowhere() || document.activeElement?.closest('[role=dialog]')
    if (isLeft && !place?.matches('input, textarea')) place?.focus({ preventScroll: true })
  }
}
