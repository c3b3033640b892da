/**
 * Closes the keyboard when the user presses the return key. The form isn't sent, since the user may not have checked it yet. Search fields,
 * and fields that use this key themselves, aren't affected.
 */
export function closeKeyboardOnEnter(event: KeyboardEvent) {
  const { target, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.type === 'search' || defaultPrevented) return
  event.preventDefault()
  target.blur()
}
