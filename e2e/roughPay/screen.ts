/** This function runs in the page. */
export function readScreen() {
  // An element without a box, such as one under `display: none` or outside the document, has no
  // client rects and fails at once.
  const isSeen = (node: Element | null) => {
    if (!node?.getClientRects().length) return false
    // Opacity isn't inherited in computed style, so a faded ancestor is found only by walking up.
    // Levels are judged singly: 0.7 inside 0.7 passes, though together they give 0.49.
    for (let up: Element | null = node; up; up = up.parentElement) {
      const { visibility, opacity, display } = getComputedStyle(up)
      if (visibility === 'hidden' || display === 'none' || Number(opacity) < 0.5) return false
    }
    return true
  }
  const text = (node?: Element | null) => ((node as HTMLElement | undefined)?.innerText ?? '').replace(/\s+/g, ' ').trim()
  const top = document.querySelector<HTMLElement>('.page.top')
  // Without a top page the list is empty, and `text` turns the missing element into ''. Callers
  // pass `document` for what may lie outside that page.
  const all = (selector: string, root: ParentNode | null = top) => (root ? [...root.querySelectorAll(selector)].filter(isSeen) : [])
  return {
    path: top?.dataset.page ?? '',
    app: all('.payment-app', document).length > 0,
    modal: text(all('.van-dialog', document).at(-1)),
    notice: text(all('[role=alertdialog]')[0]),
    keypad: all('.number-keypad').length > 0,
    keypadReady: all('.number-keypad:not(.disabled)').length > 0,
    title: text(all('h1')[0]),
    hint: text(all('.bottom-bar [role=status]')[0]),
    cards: all('article, .me-card').map(text),
    busy: all('.van-button--loading').length > 0 || all('.van-loading', document).length > 0,
    toast: text(all('.van-toast', document).at(-1)),
    text: text(top).slice(0, 3000),
  }
}

export type Screen = ReturnType<typeof readScreen>
