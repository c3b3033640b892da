/**
 * The return key closes the keyboard. It doesn't send the form, since the user may not have checked it yet. Search fields and
 * fields with their own use of the key are left alone.
 */
export function endLine(event: KeyboardEvent) {
  const { target, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.type === 'search' || defaultPrevented) return
  event.preventDefault()
  target.blur()
}
