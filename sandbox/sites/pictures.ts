/** The image CDN: a picture for every address, drawn from an open icon set. */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Sandbox } from '../http.ts'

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
  'mine/house': 'house-with-garden',
  'mine/family': 'people-hugging',
  'order/service-card': 'admission-tickets',
  'common/empty': 'open-mailbox-with-raised-flag',
}

const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

const place = (name: string, x: number, y: number, size: number, more = '') =>
  `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 32 32" ${more}>${icon(name) ?? icon('house-with-garden')}</svg>`

const logo = () => readFileSync(join(dirname(fileURLToPath(import.meta.url)), '../../public/icon.svg'), 'utf8')

const hash = (text: string) => [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 7)

const escape = (text: string) => text.replace(/[<>&"]/g, letter => `&#${letter.charCodeAt(0)};`)

/** Something to stand for a photo: the thing itself in a soft scene of its own colour. */
function photo(name: string, width: number, height: number, seed: string) {
  const hue = hash(seed + name) % 360
  const size = Math.min(width, height) * 0.56
  const scene = [...Array(5).keys()].map((spot) => {
    const at = hash(`${seed}${name}${spot}`)
    return `<circle cx="${at % width}" cy="${(at >> 8) % height}" r="${40 + at % 90}" fill="hsl(${(hue + spot * 14) % 360} 80% 96%)" opacity=".5"/>`
  }).join('')
  return svg(width, height, `
    <defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop stop-color="hsl(${hue} 75% 90%)"/><stop offset="1" stop-color="hsl(${(hue + 28) % 360} 70% 78%)"/></linearGradient></defs>
    <rect width="${width}" height="${height}" fill="url(#g)"/>${scene}
    <ellipse cx="${width / 2}" cy="${height / 2 + size / 2}" rx="${size / 2.4}" ry="${size / 16}" fill="hsl(${hue} 40% 40%)" opacity=".18"/>
    ${place(name, (width - size) / 2, (height - size) / 2 - size * 0.04, size)}`)
}

function banner(name: string, title: string, text: string) {
  const hue = hash(name + title) % 360
  return svg(702, 343, `
    <defs><linearGradient id="g"><stop stop-color="hsl(${hue} 85% 62%)"/><stop offset="1" stop-color="hsl(${(hue + 30) % 360} 90% 74%)"/></linearGradient></defs>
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

/**
 * `icon/NAME` is an icon of the set on clear ground, `photo/NAME` stands for a photo (`?seed=` tells several apart,
 * `?size=` is its width and height), `banner/NAME?title=&text=` is a banner; other paths are the app's own pictures.
 */
function draw(path: string, query: URLSearchParams) {
  const [kind, name] = path.split('/')
  if (kind === 'icon') return svg(128, 128, place(name, 4, 4, 120))
  if (kind === 'photo') {
    const [width, height] = (query.get('size') ?? '600x600').split('x').map(Number)
    return photo(name, width || 600, height || 600, query.get('seed') ?? '')
  }
  if (kind === 'banner') return banner(name, query.get('title') ?? '', query.get('text') ?? '')
  if (path === 'common/empty') return empty
  if (path === 'home/theme') return theme()
  if (path === 'common/logo') return logo()
  if (/(bg|background|header)/.test(path)) return background
  return svg(128, 128, place(ownPictures[path] ?? 'house-with-garden', 4, 4, 120))
}

export function pictures({ site }: Sandbox) {
  site('/cdn/', (_request, response, url) => {
    const path = decodeURIComponent(url.pathname.slice('/cdn/'.length)).replace(/^mall\//, '').replace(/\.\w+$/, '')
    response.setHeader('Content-Type', 'image/svg+xml')
    response.setHeader('Cache-Control', 'max-age=86400')
    response.end(draw(path, url.searchParams))
  })
}
