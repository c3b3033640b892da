import createCleaner from 'dompurify'
import { fitToPhone, showPastedMedia } from './pastedHtml'

/** Other elements are removed: a dialog, for example, could cover the app. */
const tags = `
  a abbr address area article aside audio b bdi bdo big blockquote br caption center cite code col colgroup dd del details dfn div dl dt
  em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hr i img ins kbd li main map mark nav ol p pre q rp rt ruby s samp section
  small source span strike strong sub summary sup table tbody td tfoot th thead time tr tt u ul var video`

/** `class` and `id` are missing, because the app's own styles would apply to them. */
const attributes = `
  align alt bgcolor border cellpadding cellspacing color colspan controls coords datetime dir face height href lang loop muted name open
  poster reversed rowspan shape size span src start style title type usemap valign value width`

/** These styles can't move a text over other parts of the app or make the text slow to draw. */
const styles = new RegExp(`^(?:${[
  'color', 'background-(?:color|image|size|repeat.*|position.*)', 'border-(?!image).+', '(?:margin|padding)-.+',
  'font-(?:family|size|style|variant.*|weight)', 'line-height', 'letter-spacing', 'vertical-align', 'direction', 'unicode-bidi',
  'text-(?:align.*|indent|transform|wrap.*|decoration(?:-line|-color|-style)?)',
  'word-(?:break|spacing|wrap)', 'overflow-wrap', 'white-space.*',
  'list-style-(?:position|type)', 'width', '(?:min-)?height', 'aspect-ratio', 'object-(?:fit|position)',
  'display', 'float', 'clear', 'flex-.+', 'order', '(?:align|justify)-(?:content|items|self)', '(?:row-|column-)?gap',
  'caption-side', 'empty-cells',
].join('|')})$`)

/** Hundreds of backgrounds or a cell across thousands of rows would block the phone. */
const longestStyle = 500
const widestCell = 100
/** "grid" is missing, because twenty grids inside each other would block the browser. */
const displays = /^(?:none|contents|flow-root|list-item|(?:inline-)?(?:block|flex|table)|inline|table-.+)$/
/** With such a style, browsers measure the content several times, so each of these boxes inside another multiplies the work. */
const slowBoxes = [/^display:.*flex/, /^(?:aspect-ratio:|(?:padding.*|(?:min-)?height):(?:inherit|.*%))/]
  .map(slowStyle => ({ slowStyle, depths: new WeakMap<Node, number>() }))
const deepestBox = 6
/** Hundreds of nested elements are slow to draw. */
const tooDeep = `${'* > '.repeat(40)}:not(:empty)`

/** Even a short SVG can block a phone for minutes. */
const isDrawing = (address: string | null) => /^data:[^,]*svg/i.test(address?.replace(/\s/g, '') ?? '')
/** Finds backgrounds whose data is inside the style, because they can be SVGs. */
const inlineBackground = /url\("?(?!"|https?:|\/)/i

/** WeChat sends the pictures of its articles only if the browser doesn't say which site asks for them. */
const wechatPicture = /^(?:https?:)?\/\/[^/]*\.q(?:pic|logo)\.cn\b/i

const words = (text: string) => text.trim().split(/\s+/)
const rules = { ALLOWED_TAGS: words(tags), ALLOWED_ATTR: words(attributes), ALLOW_DATA_ATTR: false, ALLOW_ARIA_ATTR: false }

const cleaner = createCleaner(window)
cleaner.addHook('afterSanitizeAttributes', (element) => {
  const { style } = element as HTMLElement
  for (const name of [...style]) {
    const value = style.getPropertyValue(name)
    // The value is empty if it stands in a shorthand with `var()`.
    if (!styles.test(name) || !value || value.length > longestStyle || inlineBackground.test(value)) style.removeProperty(name)
  }
  // A picture named "jWeixin" would become a global variable with this name, so that WeChat's script wouldn't load.
  if (!/^(?:A|MAP)$/.test(element.tagName)) element.removeAttribute('name')
  // Such a link leads to another place in the text. In the app's address, it would name a page.
  if (/^\s*(?:#(?!\/).*)?$/.test(element.getAttribute('href') ?? '#')) element.removeAttribute('href')
  for (const name of ['src', 'poster']) if (isDrawing(element.getAttribute(name))) element.removeAttribute(name)
  if (!displays.test(style.display)) style.removeProperty('display')
  const height = element.getAttribute('height')
  if (height?.includes('%')) {
    style.height ||= height
    element.removeAttribute('height')
  }
  fitToPhone(element as HTMLElement)
  if (/^(?:AUDIO|VIDEO)$/.test(element.tagName)) element.setAttribute('controls', '')
  if (wechatPicture.test(element.getAttribute('src') ?? '')) element.setAttribute('referrerpolicy', 'no-referrer')
  for (const { slowStyle, depths } of slowBoxes) {
    const names = [...style].filter(name => slowStyle.test(`${name}:${style.getPropertyValue(name)}`))
    const depth = (depths.get(element.parentNode!) ?? 0) + Number(names.length > 0)
    if (depth > deepestBox) for (const name of names) style.removeProperty(name)
    depths.set(element, Math.min(depth, deepestBox))
  }
  for (const name of ['colspan', 'rowspan', 'span']) if (Number(element.getAttribute(name)) > widestCell) element.removeAttribute(name)
})

export function safeHtml(html: string) {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  showPastedMedia(body)
  for (const element of body.querySelectorAll(tooDeep)) element.replaceWith(...element.childNodes)
  return cleaner.sanitize(body, rules)
}
