import { onScopeDispose } from 'vue'
import { usePage } from './hooks'
import { topPage } from './openPages'
import { isScreenFree } from './popupQueue'

/** Shows a text above the buttons of the page's bottom bar. */
export function useFooterNote(text: () => string | undefined) {
  const { footerNotes } = usePage()
  footerNotes.add(text)
  onScopeDispose(() => footerNotes.delete(text))
}

let wasReadable = false
window.addEventListener('click', () => {
  wasReadable = Boolean(topPage()?.showsFooterNotes) && isScreenFree()
}, { capture: true })

/** Whether the notes were in sight at the latest tap. A sheet or a question covers them. */
export const couldReadFooterNotes = () => wasReadable
