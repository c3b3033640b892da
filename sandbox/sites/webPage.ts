/*
 * Holds what the sandbox's HTML pages have in common: escaping, one style sheet, the frame of a
 * page, two cards for its head, and the reading of an encrypted sign-in token. A site reads the
 * token, chooses a card by the result, and passes the joined HTML to `sendPage`.
 */
import { createDecipheriv } from 'node:crypto'
import type { ServerResponse } from 'node:http'

/**
 * Null and undefined become an empty text. All letters are replaced in one pass, so the new "&"
 * signs aren't escaped again: "<b>" becomes "&#60;b&#62;". Quotes are included, so the result also
 * fits into a quoted attribute.
 */
export const escapeHtml = (value: unknown) => String(value ?? '').replace(/[<>&"']/g, letter => `&#${letter.charCodeAt(0)};`)

const style = `
  * { box-sizing: border-box; margin: 0 }
  body { padding: 16px; background: #f5f6fa; color: #1d2129 }
  body { font: 15px/1.5 system-ui, 'PingFang SC', 'Noto Sans CJK SC', sans-serif }
  a { color: inherit; text-decoration: none }
  h1 { margin: 4px 0 2px; font-size: 20px }
  img { display: block; width: 100%; aspect-ratio: 1; border-radius: 12px; object-fit: cover }
  small { color: #868c98; font-size: 12px }
  del { color: #868c98; font-size: 12px; margin-left: 6px }
  .card { display: block; margin-top: 12px; padding: 16px; border-radius: 16px; background: #fff }
  .card:first-child { margin-top: 0 }
  .hello { background: linear-gradient(90deg, #ffb06b, #ff8705); color: #fff }
  .hello small { color: inherit; opacity: .9 }
  .wrong { background: #fdecee; color: #b3101f }
  .grid { display: grid; grid-template-columns: 1fr 1fr; gap: 12px }
  .grid .card { margin: 0; padding: 10px }
  .row { display: flex; align-items: center; gap: 12px }
  .row img { width: 56px }
  .price { color: #e5172b; font-weight: 600; font-size: 17px }
  .grid + .card, .card + .grid { margin-top: 12px }`

/**
 * Only the title is escaped here. `body` goes into the page as HTML, so callers must escape the
 * values they put into it.
 */
export function sendPage(response: ServerResponse, title: string, body: string, status = 200) {
  response.writeHead(status, { 'Content-Type': 'text/html; charset=utf-8' })
  response.end(`<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title><style>${style}</style><body>${body}</body></html>`)
}

export const headerCard = (title: string, text: string) =>
  `<section class="card hello"><strong>${escapeHtml(title)}</strong><br><small>${escapeHtml(text)}</small></section>`
export const errorCard = (text: string) => `<section class="card wrong" role="alert">${escapeHtml(text)}</section>`

/**
 * Ten minutes in milliseconds, allowed in both directions from the present.
 */
const lifetime = 10 * 60_000

/** The result is undefined if the token is too old or was written with another key. */
export function readToken(token: string, key: string, iv: string): Record<string, unknown> | undefined {
  // A key or IV of the wrong length, broken padding and text that isn't JSON all throw, and all
  // count as an unreadable token.
  try {
    const decipher = createDecipheriv('aes-256-cbc', key, iv)
    const content = JSON.parse(decipher.update(token, 'base64', 'utf8') + decipher.final('utf8'))
    // `Math.abs` also limits timestamps in the future, for clocks that differ a little. Without a
    // timestamp the difference is NaN, the comparison fails, and the token is refused.
    return Math.abs(Date.now() - content.timestamp) < lifetime ? content : undefined
  } catch {
    return undefined
  }
}
