/** What offices paste from Word, from web editors and from articles was written for a wide page. */

/** Hundreds of players would block the phone. */
const mostPlayers = 20
const videoFile = /\.(?:mp4|m4v|mov|webm)(?:$|[?#])/i

/** Shows pictures that would load only on scrolling, and videos in frames. The cleaner removes frames, because they can imitate the app. */
export function showPastedMedia(body: HTMLElement) {
  const players = [...body.querySelectorAll('iframe, video, audio')]
  for (const player of players.slice(mostPlayers)) if (body.contains(player)) player.remove()
  for (const element of body.querySelectorAll('[data-src]')) {
    const isPlaceholder = /^(?:$|data:)/i.test(element.getAttribute('src') ?? '')
    if (isPlaceholder) element.setAttribute('src', element.getAttribute('data-src')!)
  }
  for (const frame of body.querySelectorAll('iframe')) {
    const address = (frame.getAttribute('src') ?? '').replace(/^\/\//, 'https://')
    if (!/^https?:/i.test(address)) continue
    const isVideo = videoFile.test(address)
    const shown = body.ownerDocument.createElement(isVideo ? 'video' : 'a')
    shown.setAttribute(isVideo ? 'src' : 'href', address)
    if (!isVideo) shown.textContent = '打开视频或网页'
    frame.replaceWith(shown)
  }
}

/** In px. The first one is also the size of `<font size="1">`. */
const namedSizes: Record<string, number> = {
  'x-small': 10, 'small': 13, 'medium': 16, 'large': 18, 'x-large': 24, 'xx-large': 32, 'xxx-large': 48,
}
const textSizes = /^(?:font-size|line-height)$/
const fixedSize = /^(?!0\D)[.\d]+(?:px|pt|pc|in|cm|mm|q)$/i
const sideSpaces = /^(?:text-indent|(?:margin|padding)-(?:left|right|inline-start|inline-end))$/
const anyLength = /^[.\d]+[a-z]+$/i

function fitSize(name: string, size: string) {
  if (textSizes.test(name) && fixedSize.test(size)) return `calc(${size} + var(--tavo-growth))`
  // With more space beside it, a text would have too little room.
  return sideSpaces.test(name) && anyLength.test(size) ? `min(${size}, 2.25rem)` : size
}

/**
 * Negative sizes move texts out of the screen or onto each other, as computed ones can too. "nowrap" makes endless lines. The app's `rem`
 * is much larger than that of other sites.
 */
const unfitValue = /-[.\d]|\(|\drem|nowrap|^pre$/

/** Pictures and videos keep their proportions, and the height of a cell is a minimum anyway. */
const partsWithOwnHeight = /^(?:IMG|VIDEO|TABLE|T(?:HEAD|BODY|FOOT|R|D|H))$/

export function fitToPhone(element: HTMLElement) {
  const { style, tagName } = element
  const fontSize = tagName === 'FONT' && /^[1-7]$/.exec(element.getAttribute('size') ?? '')?.[0]
  if (fontSize) style.fontSize ||= Object.keys(namedSizes)[Number(fontSize) - 1]
  if (style.fontSize in namedSizes) style.fontSize = `${namedSizes[style.fontSize]}px`
  for (const name of [...style]) {
    const value = style.getPropertyValue(name)
    if (!/colou?r|image/.test(name) && unfitValue.test(value)) style.removeProperty(name)
    // Without "!important", the app's rules for pictures and widths apply.
    else style.setProperty(name, fitSize(name, value))
  }
  if (!style.height || partsWithOwnHeight.test(tagName)) return
  style.minHeight = style.height
  style.removeProperty('height')
}
