/*
 * Draws the sandbox's pictures as SVG text. A name is split by `parseIconName` into a sign and a
 * colour, and the colour selects the `shades`. Most helpers return pieces of markup, which `svg`
 * wraps into a picture. Later pieces cover earlier ones, so photos and banners put the background
 * first, then `iconOnDisc`, then any text.
 */
import { createRequire } from 'node:module'
import { signTones } from '../../src/utils/signTones.ts'
import { parseIconName, type Colour } from '../ground/pictures.ts'
import { drawPortrait } from './portraits.ts'

/**
 * `light` and `base` colour the front of a thick icon, `deep` its edge and the shadows, and `tint`
 * and `soft` the background.
 */
interface Shades { light: string, base: string, deep: string, soft: string, tint: string }
/**
 * `base` stands after the spread so that it replaces a `base` from `signTones`, if there is one.
 */
const shades: Record<Colour, Shades> = {
  blue: { ...signTones.blue, base: '#2f9bf4' },
  orange: { ...signTones.orange, base: '#ff8705' },
  rose: { ...signTones.rose, base: '#f4647a' },
  green: { ...signTones.green, base: '#16b48c' },
  violet: { ...signTones.violet, base: '#8f78f2' },
  yellow: { ...signTones.yellow, base: '#f5a800' },
  grey: { ...signTones.grey, base: '#8b96a9' },
}

/**
 * The key is the colour of the main icon. The small icon beside it is drawn in blue or yellow
 * instead, for contrast.
 */
const smallIcons: Record<Colour, string[]> = {
  blue: ['sparkle', 'hand-soap', 'star-four'],
  orange: ['gear-six', 'lightning', 'nut'],
  rose: ['heart', 'smiley', 'flower-tulip'],
  green: ['leaf', 'map-pin', 'seal-check'],
  violet: ['star', 'music-notes', 'chat-circle-dots'],
  yellow: ['seal-check', 'coins', 'star'],
  grey: ['star'],
}

/**
 * Loaded when the first shape is needed and then kept, because the file holds the whole icon set.
 */
let iconSet: { icons: Record<string, { body: string }> } | undefined
/**
 * Removes the fill from the shape, so that it takes the colour of the element around it. The sign
 * must exist in the set in its "-fill" form.
 */
function shapeOf(sign: string) {
  iconSet ??= createRequire(import.meta.url)('@iconify-json/ph/icons.json') as NonNullable<typeof iconSet>
  return iconSet.icons[`${sign}-fill`].body.replaceAll(' fill="currentColor"', '')
}

const svg = (width: number, height: number, body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body}</svg>`

/**
 * `direction` is the end point of the gradient: by default it runs diagonally, and with x2 0 and
 * y2 1 from top to bottom. The `id` must be unique within a picture.
 */
const gradient = (id: string, from: string, to: string, direction = 'x2="1" y2="1"') =>
  `<linearGradient id="${id}" x1="0" y1="0" ${direction}><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`

/**
 * Takes the full width and height and halves them for the radii.
 */
const disc = (x: number, y: number, width: number, height: number, fill: string, more = '') =>
  `<ellipse cx="${x}" cy="${y}" rx="${width / 2}" ry="${height / 2}" fill="${fill}" ${more}/>`

/**
 * The shapes are drawn on a grid of 256 units. Here they shrink to 116, which leaves a margin of 6
 * on each side of the 128.
 */
export function icon(name: string) {
  const { sign, colour } = parseIconName(name)
  const { light, deep } = shades[colour]
  return svg(128, 128, `${gradient('shade', light, deep, 'x2="0" y2="1"')}
    <g transform="translate(6 6) scale(${116 / 256})" fill="url(#shade)">${shapeOf(sign)}</g>`)
}

/**
 * Stacks shifted copies of the shape to give it depth. A size of 112 makes 8 layers; the farthest,
 * moved by 4.4 and 8, is drawn first, and the front comes last. The shape itself has no fill, so
 * that each use can bring its own. Its ID consists of sign and colour, so one picture must not
 * contain the same pair twice.
 */
function thickIcon(sign: string, colour: Colour, x: number, y: number, size: number) {
  const { light, base, deep } = shades[colour]
  const id = `${sign}-${colour}`
  const layers = [...Array(Math.round(size / 14)).keys()].reverse()
    .map(layer => `<use href="#${id}" x="${(layer + 1) * 0.55}" y="${layer + 1}"/>`)
  return `<defs>${gradient(`${id}-front`, light, base)}<g id="${id}">
    <g transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / 256})">${shapeOf(sign)}</g></g></defs>
    <g fill="${deep}">${layers.join('')}</g><use href="#${id}" fill="url(#${id}-front)"/>`
}

function iconOnDisc(name: string, x: number, y: number, size: number, seed: number) {
  const { sign, colour } = parseIconName(name)
  const { light, deep } = shades[colour]
  const isWarm = ['orange', 'rose', 'yellow'].includes(colour)
  // Leaves out the main sign, so that the small icon shows something else.
  const others = smallIcons[colour].filter(other => other !== sign)
  // The lowest bit of the seed chooses the side, and the bits above it choose the small icon. Seed
  // 5 puts it on the right and takes number 2 of the others, counted from 0.
  const [floor, side] = [y + size * 0.45, (seed & 1 ? 0.58 : -0.58) * size]
  return disc(x, y - size * 0.1, size * 1.7, size * 1.7, '#fff', 'opacity=".5"')
    + disc(x, floor + size * 0.1, size * 1.7, size * 0.4, light) + disc(x, floor, size * 1.7, size * 0.4, '#fff')
    + disc(x, floor, size * 0.8, size * 0.14, deep, 'opacity=".18"')
    + thickIcon(sign, colour, x, y, size)
    + disc(x + side, floor + size * 0.08, size * 0.28, size * 0.05, isWarm ? shades.blue.deep : shades.yellow.deep, 'opacity=".18"')
    + thickIcon(others[(seed >> 1) % others.length], isWarm ? 'blue' : 'yellow', x + side, floor - size * 0.07, size / 3)
}

const background = (name: string, width: number, height: number) => {
  const { tint, soft } = shades[parseIconName(name).colour]
  return `<defs>${gradient('ground', tint, soft)}</defs><rect width="${width}" height="${height}" fill="url(#ground)"/>`
}

/**
 * `size` is text such as "400x300". That example gives an icon of 150, half the shorter side,
 * centred at 200 and 144.
 */
export function drawPhoto(name: string, size: string, seed: number) {
  const [width, height] = size.split('x').map(Number)
  return svg(width, height, background(name, width, height) + iconOnDisc(name, width / 2, height * 0.48, Math.min(width, height) / 2, seed))
}

/**
 * Escapes the content as numbers, such as "&#38;" for "&", because a title with such a character
 * would break the SVG. `more` is inserted as it is and must be valid attributes.
 */
const text = (x: number, y: number, size: number, fill: string, content: string, more = '') =>
  `<text x="${x}" y="${y}" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-size="${size}" fill="${fill}" ${more}>`
  + `${content.replace(/[<>&"]/g, letter => `&#${letter.charCodeAt(0)};`)}</text>`

/**
 * The icon sits at three quarters of the width to leave the left side to the text. Seed 0 puts the
 * small icon to its left.
 */
export const banner = (name: string, height: number, title: string, subtitle: string) => svg(702, height, background(name, 702, height)
  + iconOnDisc(name, 702 * 0.75, height * 0.48, height / 2, 0)
  + text(44, height / 2 - 6, 46, '#1d2129', title, 'font-weight="700"') + text(44, height / 2 + 46, 26, '#4e5563', subtitle))

export const portrait = (name: string, seed: number) => svg(400, 400, drawPortrait(name, seed))

/**
 * Has no parameters, so it is built once when the module loads.
 */
export const topOfPage = svg(750, 448, `
  <defs>${gradient('ground', '#ffe2bd', '#f5f6fa', 'x2="0" y2="1"')}</defs>
  <rect width="750" height="448" fill="url(#ground)"/>${disc(640, 40, 400, 400, '#fff', 'opacity=".25"')}
  ${disc(80, 120, 260, 260, '#fff', 'opacity=".2"')}`)

/**
 * Grey bars stand for text in paragraphs of six lines: the first is indented, the last is short,
 * and the full ones end at 550. The 17th bar begins at 702, just above the stamp, whose circle
 * starts at 718.
 */
export function paper(title: string) {
  const lines = [...Array(17).keys()].map((line) => {
    const [x, width] = line % 6 === 0 ? [110, 440] : [70, line % 6 === 5 ? 260 : 480]
    return `<rect x="${x}" y="${190 + line * 32}" width="${width}" height="9" rx="4" fill="#c9ced8"/>`
  })
  return svg(620, 877, `<rect width="620" height="877" fill="#fff"/>${lines.join('')}
    ${text(310, 118, 36, '#1d2129', title, 'font-weight="700" text-anchor="middle"')}
    ${text(550, 790, 22, '#1d2129', '江畔云庭物业服务中心', 'text-anchor="end"')}
    <circle cx="440" cy="780" r="62" fill="none" stroke="#e5172b" stroke-width="5" opacity=".75"/>
    <path d="M440 752l8 18 20 2-15 13 5 20-18-11-18 11 5-20-15-13 20-2z" fill="#e5172b" opacity=".75"/>`)
}
