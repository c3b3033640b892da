/** While the user types a Chinese word, the Enter key only finishes the word. Safari reports this as `keyCode` 229. */
export const ignoreComposingEnter = () => window.addEventListener('keydown', (event) => {
  if (event.key === 'Enter' && (event.isComposing || event.keyCode === 229)) event.stopImmediatePropagation()
}, { capture: true })
