/**
 * Finds the opening tags of a text and writes the looks of their classes and tag names into their
 * `style` attributes. For each tag, the styles come from three sources: blanks at the beginning of
 * a paragraph, the editor's classes and the tag itself. They are added after the tag's own style.
 * Classes without a known style stay, and so do the other attributes.
 */
const codeFont = 'font-family: Menlo, Monaco, Consolas, \'Courier New\', monospace'
const codeBlock = `background-color: #f0f0f0; border-radius: 3px; padding: 5px 10px; ${codeFont}; white-space: pre-wrap`
const heading = (size: string) => `font-weight: bold; font-size: ${size}; margin: 0.5em 0`

/**
 * An empty style isn't the same as a missing one: "ql-align-left" adds nothing but is still
 * removed from the tag, while an unknown class stays.
 */
const classStyles: Record<string, string> = {
  'ql-align-center': 'text-align: center',
  'ql-align-right': 'text-align: right',
  'ql-align-justify': 'text-align: justify',
  'ql-align-left': '',
  'ql-size-small': 'font-size: 10px',
  'ql-size-large': 'font-size: 18px',
  'ql-size-huge': 'font-size: 32px',
  'ql-font-serif': 'font-family: serif',
  'ql-font-monospace': 'font-family: monospace',
  'ql-code-block': codeBlock,
  'ql-direction-rtl': 'direction: rtl; text-align: inherit',
}

const tagStyles: Record<string, string> = {
  h1: heading('2em'),
  h2: heading('1.5em'),
  h3: heading('1.17em'),
  h4: heading('1em'),
  h5: heading('0.83em'),
  h6: heading('0.67em'),
  blockquote: 'border-left: 4px solid #ccc; margin: 0 0 5px 0; padding-left: 16px; color: #666',
  pre: `${codeBlock}; margin: 0 0 5px 0`,
  code: `${codeFont}; background-color: #f0f0f0; padding: 2px 4px; border-radius: 3px`,
}

/**
 * Each mark ends with "; " because `styleOfClass` puts it in the middle of a style.
 */
const listMarks: Record<string, string> = { ordered: 'list-style-type: decimal; ', bullet: 'list-style-type: disc; ' }

/**
 * Gives undefined for an unknown class, by which the caller knows that it must keep it.
 * "ql-indent-2" gives a padding of 6em.
 */
function styleOfClass(name: string, listKind: string) {
  const level = /^ql-indent-(\d+)$/.exec(name)?.[1]
  if (level) return `padding-left: ${3 * Number(level)}em`
  if (name === 'ql-list') return `display: list-item; ${listMarks[listKind] ?? ''}margin-left: 1.5em`
  return classStyles[name]
}

// Without `(?!\w)`, a text with a very long tag name would take seconds.
const openingTag = /<([a-z]\w*)(?!\w)((?:"[^"]*"|'[^']*'|[^"'<>])*)>(\s*)/gi
/**
 * The blank in front keeps "data-class=" from being taken for "class=".
 */
const attribute = (name: string) => new RegExp(`\\s${name}=(?:"([^"]*)"|'([^']*)')`, 'i')
const [classAttribute, styleAttribute, listAttribute] = ['class', 'style', 'data-list'].map(attribute)
const valueOf = (pattern: RegExp, attributes: string) => {
  const [, quoted, single] = pattern.exec(attributes) ?? []
  return quoted ?? single ?? ''
}

/**
 * A loop from the end looks at each character once, however long the row of semicolons is. "color:
 * red; " becomes "color: red", ready to be joined with "; ".
 */
function withoutLastSemicolon(style: string) {
  let end = style.length
  while (end && /[;\s]/.test(style[end - 1])) end--
  return style.slice(0, end)
}

/** Turns the classes of the web editor into inline styles, because the app doesn't have the editor's style sheet. */
export function inlineEditorStyles<Html extends string | null | undefined>(html: Html) {
  return html && html.replace(openingTag, (whole, tag: string, attributes: string, blanks: string) => {
    const indented = blanks && tag.toLowerCase() === 'p'
    const classes = valueOf(classAttribute, attributes).split(/\s+/).filter(Boolean)
    const stylesOfClasses = classes.map(name => styleOfClass(name, valueOf(listAttribute, attributes)))
    const indent = indented && `text-indent: ${2 * Math.ceil(blanks.length / 2)}em`
    // The order matters: if two styles set the same property, the later one wins.
    const added = [indent, ...stylesOfClasses, tagStyles[tag.toLowerCase()]].filter(Boolean)
    const otherClasses = classes.filter((_, index) => stylesOfClasses[index] === undefined)
    // The number of classes counts too, since a tag can lose a class without getting a style. A
    // tag that keeps everything is returned letter for letter.
    if (!added.length && otherClasses.length === classes.length) return whole

    // Browsers ignore a second `style` attribute, so the new styles join the existing ones.
    const ownStyle = withoutLastSemicolon(valueOf(styleAttribute, attributes).replaceAll('"', '&quot;'))
    const style = [ownStyle, ...added].filter(Boolean).join('; ')
    const others = attributes.replace(classAttribute, '').replace(styleAttribute, '')
    const classText = otherClasses.length ? ` class="${otherClasses.join(' ')}"` : ''
    // The style is written in double quotes, so those from a style in single quotes had to be
    // escaped before. The blanks of a paragraph are dropped, because the indent replaces them.
    return `<${tag}${classText}${style && ` style="${style};"`}${others}>${indented ? '' : blanks}`
  })
}
