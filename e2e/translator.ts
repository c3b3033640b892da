import type { Page } from '@playwright/test'

type Translator = 'chrome' | 'late chrome' | 'safari'

/**
 * Browsers translate the app's texts by putting others in their place, and whatever comes later soon afterwards. Here the new texts
 * only have an invisible character more. Safari removes the comments between them. Chrome packs them into elements, and takes each text
 * node only once: what it has read then appears there 0.3 s later, even if the text has changed meanwhile. Nobody knows whether Chrome
 * marks the page when it reads the first texts, or only with their translations, as "late chrome" does here.
 */
export const translateLike = (page: Pick<Page, 'addInitScript'>, browser: Translator) => page.addInitScript((browser) => {
  const known = new WeakSet<Node>()
  const isForeign = (text: Text) => /\S/.test(text.data) && !known.has(text)
    && !text.parentElement!.closest('svg, style, script, textarea, [translate=no], .notranslate')
  function findTexts() {
    const texts: Text[] = []
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (walker.nextNode()) if (isForeign(walker.currentNode as Text)) texts.push(walker.currentNode as Text)
    return texts
  }
  function translate(text: Text) {
    const translation = document.createTextNode(`${text.data}\u200b`)
    known.add(translation)
    return translation
  }

  const markPage = () => document.documentElement.classList.add('translated-ltr')
  function translateLikeChrome() {
    if (browser === 'chrome') markPage()
    for (const text of findTexts()) {
      known.add(text)
      const [outer, inner] = [document.createElement('font'), document.createElement('font')]
      inner.append(translate(text))
      outer.append(inner)
      setTimeout(() => {
        markPage()
        text.replaceWith(outer)
      }, 300)
    }
  }

  let timer = 0
  const translateLikeSafari = () => (timer ||= window.setTimeout(() => {
    timer = 0
    for (const text of findTexts()) {
      for (const sibling of [text.previousSibling, text.nextSibling])
        if (sibling instanceof Comment || sibling instanceof Text && !sibling.data) sibling.remove()
      text.replaceWith(translate(text))
    }
  }, 300))

  addEventListener('DOMContentLoaded', () => {
    if (browser === 'safari')
      new MutationObserver(translateLikeSafari).observe(document, { childList: true, characterData: true, subtree: true })
    else new MutationObserver(translateLikeChrome).observe(document, { childList: true, subtree: true })
  })
}, browser)
