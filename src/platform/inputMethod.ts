/**
 * An input method's return key takes over the letters that are being put together into a word: it ends no line, and sends
 * nothing. Safari calls the word complete by then, and only the key's old code shows the difference.
 */
export const watchInputMethod = () => window.addEventListener('keydown', (event) => {
  if (event.key === 'Enter' && (event.isComposing || event.keyCode === 229)) event.stopImmediatePropagation()
}, { capture: true })
