/** The assistant writes Markdown. What else stands in its texts, such as HTML, shows as it is written. */
import MarkdownIt from 'markdown-it'

const markdown = new MarkdownIt()

/** Other targets, such as scripts and other apps, are no links. */
markdown.validateLink = target => /^(https?:\/\/|www\.|mailto:|tel:|\/pages)/i.test(target.trim())
const { normalizeLink } = markdown
markdown.normalizeLink = target => normalizeLink(/^www\./i.test(target) ? `https://${target}` : target)

/** Headings are small in a bubble. */
const levels: Record<string, string> = { h1: 'h3', h2: 'h4', h3: 'h5' }
markdown.core.ruler.push('small-headings', ({ tokens }) => {
  for (const token of tokens) token.tag = levels[token.tag] ?? token.tag
})

/** A label with its address behind it, which Markdown knows only without a gap and in parentheses. */
const start = '(?:https?://|www\\.|mailto:|tel:)'
const looseLink = new RegExp(`\\[([^[\\]]+)\\]\\s*(?:\\(\\s*(${start}[^\\s)]+)\\s*\\)|(${start}[\\w\\-.~:/?#@!$&'*+,;=%]+))`, 'gi')
const tighten = (text: string) => text.replace(looseLink, (_, label, inside, bare) => `[${label}](${inside ?? bare})`)

export const toHtml = (text: string) => markdown.render(tighten(text))

const marker = /\[QRCODE:ID:(\d+)\]/g
/** The invitations whose codes stand in a text. */
export const codesIn = (text: string) => [...text.matchAll(marker)].map(([, id]) => id)
export const withoutCodes = (text: string) => text.replace(marker, '')

/** What has come so far, without the beginning of a link or a code whose end is still missing. */
export const withoutLooseEnd = (text: string) => text.replace(/!?\[[^[\]]*(\]\([^)\s]*)?$/, '')
