/** The return key also accepts an unfinished Chinese word, which Safari only reports as `keyCode` 229. */
export const ignoreComposingEnter = () => window.addEventListener('keydown', (event) => {
  if (event.key === 'Enter' && (event.isComposing || event.keyCode === 229)) event.stopImmediatePropagation()
}, { capture: true })
