/**
 * People who type Chinese accept an unfinished word with the return key, which must not send the text. In Safari, only the old `keyCode`
 * 229 shows that a word is unfinished.
 */
export const ignoreComposingEnter = () => window.addEventListener('keydown', (event) => {
  if (event.key === 'Enter' && (event.isComposing || event.keyCode === 229)) event.stopImmediatePropagation()
}, { capture: true })
