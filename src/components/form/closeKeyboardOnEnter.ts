/** The form isn't sent, because the user may not have checked it yet. */
export function closeKeyboardOnEnter(event: KeyboardEvent) {
  const { target, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.type === 'search' || defaultPrevented) return
  event.preventDefault()
  target.blur()
}
