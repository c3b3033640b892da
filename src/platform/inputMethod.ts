/**
 * People who type Chinese press the return key to accept the letters of an unfinished word. That must not start a new line or send the
 * text. Safari reports such a press as a normal one. Only the old `keyCode` 229 shows the difference.
 */
export const ignoreComposingEnter = () => window.addEventListener('keydown', (event) => {
  if (event.key === 'Enter' && (event.isComposing || event.keyCode === 229)) event.stopImmediatePropagation()
}, { capture: true })
