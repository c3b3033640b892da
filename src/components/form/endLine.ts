/**
 * The keyboard's return key ends a line: it closes the keyboard, and sends nothing that wasn't looked over yet. A field that
 * does something else by it, and one that searches, keep it for themselves.
 */
export function endLine(event: KeyboardEvent) {
  const { target, defaultPrevented } = event
  if (!(target instanceof HTMLInputElement) || target.type === 'search' || defaultPrevented) return
  event.preventDefault()
  target.blur()
}
