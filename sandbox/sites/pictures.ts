/** The image CDN: a picture for every address, drawn from an open icon set. */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { endWith, type Sandbox } from '../http.ts'
import { drawPhoto } from './photos.ts'

interface IconSet { icons: Record<string, { body: string }>, aliases: Record<string, { parent: string }> }

let set: IconSet | undefined
function icon(name: string) {
  set ??= createRequire(import.meta.url)('@iconify-json/fluent-emoji-flat/icons.json') as IconSet
  return set.icons[name]?.body ?? set.icons[set.aliases?.[name]?.parent]?.body
}

/** The app's own pictures, by their path without ending. */
const ownPictures: Record<string, string> = {
  'home/scan': 'camera-with-flash',
  'home/property': 'office-building',
  'home/points': 'coin',
  'home/call': 'telephone-receiver',
  'home/snap': 'camera',
  'home/government': 'classical-building',
  'home/more': 'card-file-box',
  'mine/avatar': 'bust-in-silhouette',
  'mine/unpaid': 'credit-card',
  'mine/service': 'alarm-clock',
  'mine/refund': 'money-with-wings',
  'mine/orders': 'clipboard',
  'icon/certificate': 'graduation-cap',
  'mine/house': 'house-with-garden',
  'mine/family': 'people-hugging',
  'order/service-card': 'admission-tickets',
  'property/visitor': 'waving-hand',
  'property/visit-approved': 'check-mark-button',
  'property/rank-1': '1st-place-medal',
  'property/rank-2': '2nd-place-medal',
  'property/rank-3': '3rd-place-medal',
  'assistant/share': 'robot',
  'common/empty': 'open-mailbox-with-raised-flag',
}

/** Those that show what a paper looks like, by their titles. */
const ownPapers: Record<string, string> = {
  'property/safety-letter': '安全承诺书',
  'property/fire-safety-letter': '消防安全责任书',
  'renovation/sample-owner-authorization': '业主委托授权书',
  'renovation/sample-qualification': '建筑装修装饰资质证书',
  'renovation/sample-company-authorization': '装修公司委托授权书',
  'renovation/sample-company-promise': '装修公司承诺书',
  'renovation/sample-own-promise': '自装承诺书',
}

const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

const place = (name: string, x: number, y: number, size: number, more = '') =>
  `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 32 32" ${more}>${icon(name) ?? icon('house-with-garden')}</svg>`

const logo = () => readFileSync(join(dirname(fileURLToPath(import.meta.url)), '../../public/icon.svg'), 'utf8')

const hash = (text: string) => [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 7)

const escape = (text: string) => text.replace(/[<>&"]/g, letter => `&#${letter.charCodeAt(0)};`)

const block = (x: number, y: number, width: number, height: number, fill: string, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}" ${more}/>`

function banner(name: string, title: string, text: string) {
  const hue = [14, 205, 162, 344][hash(name + title) % 4]
  return svg(702, 343, `
    <defs><linearGradient id="g"><stop stop-color="hsl(${hue} 72% 51%)"/><stop offset="1" stop-color="hsl(${hue + 14} 82% 67%)"/></linearGradient></defs>
    <rect width="702" height="343" fill="url(#g)"/><circle cx="600" cy="90" r="190" fill="#fff" opacity=".16"/><circle cx="520" cy="300" r="120" fill="#fff" opacity=".14"/>
    ${place(name, 468, 78, 188)}
    <text x="44" y="158" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-size="46" font-weight="700" fill="#fff">${escape(title)}</text>
    <text x="44" y="216" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-size="26" fill="#fff" opacity=".92">${escape(text)}</text>`)
}

const background = svg(750, 448, `
  <defs><linearGradient id="g" x1="0" y1="0" x2="0" y2="1"><stop stop-color="#ffe2bd"/><stop offset="1" stop-color="#f5f6fa"/></linearGradient></defs>
  <rect width="750" height="448" fill="url(#g)"/><circle cx="640" cy="40" r="200" fill="#fff" opacity=".25"/><circle cx="80" cy="120" r="130" fill="#fff" opacity=".2"/>`)

/** The neighbourhood on a fine day. */
const theme = () => svg(702, 343, `
  <defs><linearGradient id="s" x1="0" y1="0" x2="0" y2="1"><stop stop-color="#ffd9a8"/><stop offset="1" stop-color="#fff4e4"/></linearGradient></defs>
  <rect width="702" height="343" fill="url(#s)"/><circle cx="590" cy="78" r="42" fill="#ffb347" opacity=".75"/><circle cx="590" cy="78" r="64" fill="#ffb347" opacity=".2"/>
  <path d="M0 262c120-40 230-22 350-6s240 22 352-22v109H0z" fill="#cfe8b9"/><path d="M0 300c160-30 300 8 702-18v61H0z" fill="#b5db9c"/>
  ${place('office-building', 402, 118, 150)}${place('house-with-garden', 520, 176, 128)}${place('deciduous-tree', 366, 202, 82)}${place('evergreen-tree', 640, 214, 74)}
  <text x="44" y="126" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-size="44" font-weight="700" fill="#8a4b08">家门口的好服务</text>
  <text x="44" y="176" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-size="26" fill="#a4672a">洗、修、护、送，一点就到</text>`)

const empty = svg(340, 270, `
  <ellipse cx="170" cy="232" rx="120" ry="16" fill="#e6e9f0"/><circle cx="170" cy="126" r="96" fill="#eef0f6"/>
  <circle cx="70" cy="70" r="8" fill="#ffd9ad"/><circle cx="276" cy="96" r="12" fill="#e3e7f0"/>${place('open-file-folder', 104, 62, 132)}`)

/** A signed and sealed page; its text is too small to be read. */
function paper(title: string, signer = '江畔云庭物业服务中心') {
  const lines = [...Array(17).keys()].map(line =>
    block(line % 6 ? 70 : 110, 190 + line * 32, 60 + (line % 6 === 5 ? 200 : line % 6 ? 420 : 380), 9, '#c9ced8', 'rx="4"')).join('')
  const font = 'font-family="PingFang SC,Noto Sans CJK SC,sans-serif"'
  return svg(620, 877, `${block(0, 0, 620, 877, '#fff')}${lines}
    <text x="310" y="118" ${font} font-size="36" font-weight="700" text-anchor="middle" fill="#1d2129">${escape(title)}</text>
    <text x="550" y="790" ${font} font-size="22" text-anchor="end" fill="#1d2129">${escape(signer)}</text>
    <g fill="none" stroke="#e5172b" stroke-width="5" opacity=".75"><circle cx="440" cy="780" r="62"/></g>
    <path d="M440 752l8 18 20 2-15 13 5 20-18-11-18 11 5-20-15-13 20-2z" fill="#e5172b" opacity=".75"/>`)
}

/**
 * `icon/NAME` is an icon of the set on clear ground, `photo/NAME` stands for a photo (`?seed=` tells several apart,
 * `?size=` is its width and height), `banner/NAME?title=&text=` is a banner,
 * `paper/KIND?title=` a signed page; other paths are the app's own pictures.
 */
function draw(path: string, query: URLSearchParams) {
  const [kind, name] = path.split('/')
  if (kind === 'icon' && !ownPictures[path]) return svg(128, 128, place(name, 4, 4, 120))
  if (kind === 'photo') {
    const [width, height] = (query.get('size') ?? '600x600').split('x').map(Number)
    const [w, h] = [width || 600, height || 600]
    return svg(w, h, drawPhoto(place, name, w, h, hash, query.get('seed') ?? ''))
  }
  if (kind === 'banner') return banner(name, query.get('title') ?? '', query.get('text') ?? '')
  if (kind === 'paper' || ownPapers[path]) return paper(ownPapers[path] ?? query.get('title') ?? '')
  if (path === 'common/empty') return empty
  if (path === 'home/theme') return theme()
  if (path === 'common/logo') return logo()
  if (path === 'renovation/banner') return banner('paintbrush', '装修先备案', '资料备齐，安心开工')
  if (/(bg|background|header)/.test(path)) return background
  return svg(128, 128, place(ownPictures[path] ?? 'house-with-garden', 4, 4, 120))
}

export function pictures({ site }: Sandbox) {
  site('/cdn/', (request, response, url) => {
    const path = decodeURIComponent(url.pathname.slice('/cdn/'.length)).replace(/^mall\//, '').replace(/\.\w+$/, '')
    response.setHeader('Content-Type', 'image/svg+xml')
    response.setHeader('Cache-Control', 'max-age=86400')
    endWith(draw(path, url.searchParams), request, response)
  })
}
