/*
 * Sends pasted HTML through `safeHtml` and looks at what is left: SVG data goes, photos stay,
 * nested layouts are limited, and embedded players turn into plain elements. Several tests compare
 * the whole result as a text, so even the order of the attributes counts.
 */
import { expect, test } from 'vitest'
import { safeHtml } from './safeHtml'

const drawing = 'data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22/%3E'

// The rows disguise the SVG with a line break, a space after "data:", base64 or CSS escapes, so
// searching the raw text for "data:image/svg" wouldn't find them all.
test.each([
  `<img src="${drawing}">`,
  `<img src="${drawing.replace('svg', 's&#10;VG')}">`,
  `<img src="data: image/svg+xml;base64,PHN2Zy8+">`,
  `<video poster="${drawing}"></video>`,
  `<p style="background-image: url('${drawing}')">a</p>`,
  `<p style="background-image: url('d\\61ta:image/s\\a vg+xml,%3Csvg/%3E')">a</p>`,
])('removes the SVG from %s', html => expect(safeHtml(html)).not.toMatch(/data|svg/i))

test('only links and maps keep their names, since other names would become global variables', () => {
  const text = (name: string) => `<map${name}></map><a${name}>a</a>`
  const picture = (name: string) => `<img src="https://a.cn/1.png"${name}>`
  expect(safeHtml(text(' name="jWeixin"') + picture(' name="jWeixin"'))).toBe(text(' name="jWeixin"') + picture(''))
})

test('photos stay, whether they are part of the text or load from the web', () => {
  const photos = '<img src="data:image/png;base64,iVBORw0KGgo="><img src="https://a.cn/1.svg">'
  expect(safeHtml(photos)).toBe(photos)
  expect(safeHtml('<p style="background-image: url(https://a.cn/1.png)">a</p>')).toContain('https://a.cn/1.png')
})

// The number says how many of the nine boxes keep the style. Flex and the inherited or percentage
// paddings and heights stop at the sixth box, while a percentage width isn't limited.
test.each([
  ['display: flex', 6], ['display: inline-flex', 6], ['padding-left: 1%', 6], ['padding-left: inherit', 6], ['height: 50%', 6],
  ['display: inline-block', 9], ['padding-top: 1px', 9], ['width: 50%', 9],
])('of nine boxes inside each other, "%s" stays on %i, because more would freeze the browser', (style, count) => {
  // Splitting at a text that occurs six times gives seven parts, hence the - 1. The colour must
  // stay on all nine boxes, which shows that only the slow style is removed.
  const shown = safeHtml(`<div style="color: red; ${style};">`.repeat(9) + 'a')
  expect([shown.split(style).length - 1, shown.split('red').length - 1]).toEqual([count, 9])
})

const player = '<a href="https://a.cn/player">打开视频或网页</a>'
// `data-src` steps in if `src` is missing or holds only inline data, but it doesn't replace a real
// address. A frame becomes a video if its address ends in a video file, otherwise a link, and it
// disappears without a web address.
test.each([
  ['<img data-src="https://a.cn/1.png">', '<img src="https://a.cn/1.png">'],
  ['<img src="data:image/gif;base64,R0" data-src="https://mmbiz.qpic.cn/1">', '<img src="https://mmbiz.qpic.cn/1" referrerpolicy="no-referrer">'],
  ['<img src="https://a.cn/copy.png" data-src="https://b.cn/1.png">', '<img src="https://a.cn/copy.png">'],
  ['<img data-src="javascript:alert(1)">', '<img>'],
  [`<img data-src="${drawing}">`, '<img>'],
  ['<iframe src="//a.cn/player"></iframe>', player],
  ['<iframe data-src="https://a.cn/player" onload="alert(1)"></iframe>', player],
  ['<iframe src="https://a.cn/1.mp4?a=1"></iframe>', '<video src="https://a.cn/1.mp4?a=1" controls=""></video>'],
  ['<iframe src="javascript:alert(1)"></iframe><iframe srcdoc="a"></iframe>', ''],
  ['<video src="https://a.cn/1.mp4" autoplay></video>', '<video src="https://a.cn/1.mp4" controls=""></video>'],
  ['<a href="#_Toc1">a</a><a href="">b</a><a href="#/pages/home/home">c</a>', '<a>a</a><a>b</a><a href="#/pages/home/home">c</a>'],
])('%s becomes %s', (pasted, shown) => expect(safeHtml(pasted)).toBe(shown))

// The 20 counts videos and audios together, out of 600 players.
test('of hundreds of players, only the first ones stay, because all of them would freeze the browser', () => {
  const frames = '<iframe src="https://a.cn/1.mp4"></iframe>'.repeat(300)
  expect(safeHtml(frames + '<audio src="https://a.cn/1.mp3"></audio>'.repeat(300)).match(/<(?:video|audio)/g)).toHaveLength(20)
})
