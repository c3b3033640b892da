import { os } from './system'

/**
 * While the user types a Chinese word, the Enter key only finishes the word, which browsers report as `keyCode` 229.
 * On Android, `isComposing` doesn't show this, because some keyboards compose each Latin word, and their Enter is a real one.
 */
const onlyFinishesWord = ({ keyCode, isComposing }: KeyboardEvent) => keyCode === 229 || (isComposing && os === 'ios')

export const handleComposingEnter = () => window.addEventListener('keydown', (event) => {
  if (event.key !== 'Enter') return
  if (onlyFinishesWord(event)) event.stopImmediatePropagation()
  // Fields read a word only once it is complete. This makes them read it before the page uses their text.
  else event.target!.dispatchEvent(new Event('compositionend'))
}, { capture: true })
