import type { Page } from '@playwright/test'

/**
 * Browsers translate the app's texts by putting others in their place, and whatever comes later soon afterwards. Here the new texts
 * only have an invisible character more. Chrome packs them into elements, Safari removes the comments between them.
 */
export const translateLike = (page: Pick<Page, 'addInitScript'>, browser: 'chrome' | 'safari') => page.addInitScript((browser) => {
  const translations = new WeakSet<Node>()
  const isForeign = (text: Text) => /\p{L}/u.test(text.data) && !translations.has(text) && !text.parentElement!.closest('svg, style, script, textarea, [translate=no]')
  function translate(text: Text) {
    const translation = document.createTextNode(`${text.data}\u200b`)
    translations.add(translation)
    if (browser === 'chrome') {
      const [outer, inner] = [document.createElement('font'), document.createElement('font')]
      inner.append(translation)
      outer.append(inner)
      text.replaceWith(outer)
    } else {
      const siblings = [text.previousSibling, text.nextSibling]
      for (const sibling of siblings) if (sibling instanceof Comment || sibling instanceof Text && !sibling.data) sibling.remove()
      text.replaceWith(translation)
    }
  }
  let timer = 0
  const translateAll = () => {
    timer = 0
    const texts: Text[] = []
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) if (isForeign(walker.currentNode as Text)) texts.push(walker.currentNode as Text)
    texts.forEach(translate)
  }
  new MutationObserver(() => (timer ||= window.setTimeout(translateAll, 300)))
    .observe(document, { childList: true, characterData: true, subtree: true })
}, browser)
