/**
 * Closes the keyboard when the user presses the return key. The form isn't sent, since the user may not have checked it yet. In text areas,
 * search fields, and fields that use this key themselves, the key works as usual.
 */
export function closeKeyboardOnEnter(event: KeyboardEvent) {
  const { target, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.type === 'search' || defaultPrevented) return
  event.preventDefault()
  target.blur()
}
