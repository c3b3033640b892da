/*
 * Answers requests below `/cdn/` with SVG drawings made on request. The handler reduces the
 * address to a bare path, `draw` picks a drawing for it, and a path without one ends as an error
 * that the handler logs and turns into a 404. Paths in the three tables have a fixed drawing;
 * other paths are read as a kind and a name, with details from the query.
 */
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { portraitNames } from '../ground/pictures.ts'
import { sendText, type Sandbox } from '../http.ts'
import { banner, drawPhoto, icon, paper, portrait, topOfPage } from './drawings.ts'

const appIcons: Record<string, string> = {
  'home/scan': 'scan',
  'home/property': 'buildings',
  'home/points': 'coins',
  'home/call': 'phone-call',
  'home/snap': 'camera',
  'home/government': 'bank',
  'home/more': 'squares-four',
  'icon/certificate': 'graduation-cap',
  'icon/clipboard': 'clipboard-text',
  'mine/unpaid': 'wallet',
  'mine/service': 'clock',
  'mine/refund': 'hand-coins',
  'mine/orders': 'orange/clipboard-text',
  'mine/house': 'house-line',
  'mine/family': 'users-three',
  'order/service-card': 'ticket',
  'property/visitor': 'hand-waving',
  'property/visit-approved': 'check-circle',
  'property/rank-1': 'medal',
  'property/rank-2': 'grey/medal',
  'property/rank-3': 'orange/medal',
  'assistant/share': 'robot',
}

const appPapers: Record<string, string> = {
  'property/safety-letter': '安全承诺书',
  'property/fire-safety-letter': '消防安全责任书',
  'renovation/sample-owner-authorization': '业主委托授权书',
  'renovation/sample-qualification': '建筑装修装饰资质证书',
  'renovation/sample-company-authorization': '装修公司委托授权书',
  'renovation/sample-company-promise': '装修公司承诺书',
  'renovation/sample-own-promise': '自装承诺书',
}

/**
 * These are functions, so the icon is read and the banners are drawn at a request, not when the
 * module loads.
 */
const appPictures: Record<string, () => string> = {
  'common/logo': () => readFileSync(join(dirname(fileURLToPath(import.meta.url)), '../../public/icon.svg'), 'utf8'),
  'home/theme': () => banner('buildings', 343, '家门口的好服务', '洗、修、护、送，一点就到'),
  'mine/avatar': () => portrait('somebody', 0),
  'renovation/banner': () => banner('paint-roller', 343, '装修先备案', '资料备齐，安心开工'),
}

/**
 * `>>> 0` keeps the sum a whole number from 0 to 2^32 - 1, so a seed is never negative. For
 * example, "a" gives 7 * 31 + 97 = 314, and `>>> 5` makes it 9.
 */
const hash = (text: string) => [...text].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) >>> 0, 7) >>> 5

/** For example, draws a broom for "photo/broom?size=600x400&seed=1". */
function draw(path: string, query: URLSearchParams) {
  // The tables come first because their paths, such as "icon/clipboard", would also fit the
  // general kinds below.
  if (appPictures[path]) return appPictures[path]()
  if (appIcons[path]) return icon(appIcons[path])
  if (appPapers[path]) return paper(appPapers[path])
  if (path.endsWith('-bg')) return topOfPage
  const [, kind, name] = /^(\w+)\/(.+)/.exec(path) ?? []
  // The same name and `seed` give the same number, so a picture looks the same at each request,
  // while another `seed` can vary it.
  const seed = hash(`${name}${query.get('seed') ?? ''}`)
  // This comes before the kinds, so the name of a portrait gives a portrait whatever kind the path
  // has.
  if (portraitNames.includes(name)) return portrait(name, seed)
  if (kind === 'icon') return icon(name)
  if (kind === 'banner') return banner(name, Number(query.get('height')), query.get('title') ?? '', query.get('text') ?? '')
  if (kind === 'paper') return paper(query.get('title') ?? '')
  if (kind === 'photo') return drawPhoto(name, query.get('size') ?? '600x600', seed)
  throw new Error(`There is no picture at "${path}"`)
}

export function pictures({ site }: Sandbox) {
  site('/cdn/', (request, response, url) => {
    // "/cdn/mall/home/scan.png" becomes "home/scan". The ending is dropped, so a name for a PNG or
    // JPG gets an SVG too, which works because the header below states the type.
    const path = decodeURIComponent(url.pathname.slice('/cdn/'.length)).replace(/^mall\//, '').replace(/\.\w+$/, '')
    try {
      const picture = draw(path, url.searchParams)
      response.setHeader('Content-Type', 'image/svg+xml')
      response.setHeader('Cache-Control', 'max-age=86400')
      sendText(picture, request, response)
    } catch (error) {
      console.error(`at sandbox: ${request.method} ${url.pathname}`, error)
      response.writeHead(404).end()
    }
  })
}
