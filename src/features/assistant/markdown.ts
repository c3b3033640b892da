/** HTML in the assistant's texts shows as plain text. */
import MarkdownIt from 'markdown-it'

const markdown = new MarkdownIt()

/** Only these links work. All others, such as scripts, are shown as plain text. */
markdown.validateLink = target => /^(https?:\/\/|www\.|mailto:|tel:|\/pages)/i.test(target.trim())
const { normalizeLink } = markdown
markdown.normalizeLink = target => normalizeLink(/^www\./i.test(target) ? `https://${target}` : target)

const levels: Record<string, string> = { h1: 'h3', h2: 'h4', h3: 'h5' }
markdown.core.ruler.push('small-headings', ({ tokens }) => {
  for (const token of tokens) token.tag = levels[token.tag] ?? token.tag
})

/** Browsers show a line break as a blank, but Chinese has no blanks between words. */
markdown.renderer.rules.softbreak = (tokens, index) => {
  const textOf = (part: typeof tokens) => part.map(({ content }) => content).join('')
  const isInChinese = /[\u2010-\uffef]$/.test(textOf(tokens.slice(0, index))) && /^[\u2010-\uffef]/.test(textOf(tokens.slice(index + 1)))
  return isInChinese ? '' : '\n'
}

/** The assistant writes some links as "[label] (address)" or "[label]address", which Markdown doesn't know. */
const start = '(?:https?://|www\\.|mailto:|tel:)'
const looseLink = new RegExp(`\\[([^[\\]]+)\\]\\s*(?:\\(\\s*(${start}[^\\s)]+)\\s*\\)|(${start}[\\w\\-.~:/?#@!$&'*+,;=%]+))`, 'gi')
const mendLinks = (text: string) => text.replace(looseLink, (_, label, inside, bare) => `[${label}](${inside ?? bare})`)

export const toHtml = (text: string) => markdown.render(mendLinks(text))

/** The assistant writes this where the app shows the QR code of a visitor's invitation. */
const marker = /\[QRCODE:ID:(\d+)\]/g
export const invitationIdsIn = (text: string) => [...text.matchAll(marker)].map(([, id]) => id)
export const withoutInvitationMarkers = (text: string) => text.replace(marker, '')

/** Cuts off an unfinished link or marker at the end of a text that is still arriving. */
export const withoutLooseEnd = (text: string) => text.replace(/!?\[[^[\]]*(\]\([^)\s]*)?$/, '')
