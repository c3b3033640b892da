/** The Enter key closes the keyboard but doesn't send the form, because the user may not have checked the form yet. */
export function closeKeyboardOnEnter(event: KeyboardEvent) {
  const { target, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.type === 'search' || defaultPrevented) return
  event.preventDefault()
  target.blur()
}
