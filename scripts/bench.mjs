import { chromium } from '@playwright/test'
import { gzipSync } from 'node:zlib'
import { preview } from 'vite'
import { bitmaps } from './bitmaps.mjs'
import { findChromium } from './chromium.mjs'
import { firstOpenings } from './firstOpening.mjs'
import { slowStart } from './slowStart.mjs'

/** As on a real server, browsers may keep these files for a year. */
const lastingFiles = {
  name: 'lasting-files',
  configurePreviewServer: ({ middlewares }) => void middlewares.use('/assets/', (_request, response, next) => {
    response.setHeader('Cache-Control', 'max-age=31536000, immutable')
    next()
  }),
}
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'] })
const server = await preview({ preview: { port: 0 }, logLevel: 'error', plugins: [lastingFiles, bitmaps(browser)] })
const origin = `http://localhost:${server.httpServer.address().port}`
const phone = {
  viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true, timezoneId: 'Asia/Shanghai',
  permissions: ['geolocation'], geolocation: { longitude: 120.2058, latitude: 30.2108 },
}
const context = await browser.newContext(phone)
const { data: { token } } = await (await fetch(`${origin}/app-api/sandbox/token?phone=13800000002`)).json()
/** The daily reminder is marked as seen, because the first "back" would only close the reminder. */
const signIn = page => page.addInitScript((token) => {
  localStorage.setItem('App-Token', JSON.stringify(token))
  localStorage.setItem('user:2:signInDate', JSON.stringify(new Date().toLocaleDateString('sv')))
}, token)

const rows = count => ({
  json: {
    code: 200, total: count,
    rows: Array.from({ length: count }, (_, id) => ({ id, title: `第${id}行`, dietItemsPicUrl: '/icon.svg' })),
  },
})

async function firstScreen() {
  const page = await context.newPage()
  const files = []
  page.on('response', (response) => {
    if (/\.(js|css|html)$|\/$/.test(new URL(response.url()).pathname)) files.push(response.body())
  })
  await page.goto(origin)
  await page.locator('.page.top').waitFor()
  const needed = files.slice() // a copy, since the app loads more files after its first screen
  await page.waitForLoadState('networkidle')
  const bytes = (await Promise.all(needed)).reduce((sum, body) => sum + gzipSync(body).length, 0)
  const time = await page.evaluate(() => performance.getEntriesByName('first-contentful-paint')[0]?.startTime)
  await page.close()
  return { bytes, time }
}

async function pushes(times) {
  const page = await context.newPage()
  await signIn(page)
  await page.route('**/app/healthyDiet/list*', route => route.fulfill(rows(20)))
  await page.goto(origin)
  await page.locator('.page.top').waitFor()
  const result = await page.evaluate(async (times) => {
    const shown = path => new Promise((resolve) => {
      const check = () => document.querySelector(`.page.top[data-page="${path}"]`) ? resolve() : channel.port2.postMessage(0)
      const channel = new MessageChannel()
      channel.port1.onmessage = check
      check()
    })
    const median = list => list.toSorted((a, b) => a - b)[list.length >> 1]
    const heap = async () => {
      await new Promise(resolve => setTimeout(resolve, 500))
      globalThis.gc()
      return performance.memory.usedJSHeapSize
    }
    const time = { push: [], back: [] }
    async function once() {
      const start = performance.now()
      location.hash = '/pagesSub/healthdiet/healthdiet'
      await shown('pagesSub/healthdiet/healthdiet')
      time.push.push(performance.now() - start)
      await new Promise(resolve => setTimeout(resolve, 30))
      const end = performance.now()
      history.back()
      await shown('pages/home/home')
      time.back.push(performance.now() - end)
    }
    for (let warm = 0; warm < 20; warm++) await once()
    time.push.length = time.back.length = 0
    const before = await heap()
    for (let run = 0; run < times; run++) await once()
    return { push: median(time.push), back: median(time.back), before, after: await heap() }
  }, times)
  await page.close()
  return result
}

async function scroll() {
  const page = await context.newPage()
  await signIn(page)
  await page.route('**/app/healthyDiet/list*', (route) => {
    const pageNum = new URL(route.request().url()).searchParams.get('pageNum')
    return route.fulfill(rows(pageNum === '1' ? 1000 : 0))
  })
  await page.goto(`${origin}/#/pagesSub/healthdiet/healthdiet`)
  await page.getByText('第999行').waitFor({ state: 'attached' })
  const dropped = await page.evaluate(async () => {
    const scroller = document.querySelector('.page.top .page-scroller')
    const frames = []
    let last = performance.now()
    for (let frame = 0; frame < 300; frame++) {
      scroller.scrollTop += 120
      await new Promise(requestAnimationFrame)
      frames.push(performance.now() - last)
      last = performance.now()
    }
    return frames.filter(time => time > 25).length
  })
  await page.close()
  return dropped
}

const first = await firstScreen()
const median = await pushes(50)
const many = await pushes(200)
const dropped = await scroll()
const openPage = async options => (await browser.newContext({ ...phone, ...options })).newPage()
const { again, resident, newcomer } = await slowStart(origin, openPage)
const openings = await firstOpenings(origin, async () => {
  const page = await (await browser.newContext(phone)).newPage()
  await signIn(page)
  return page
})
const KB = bytes => `${(bytes / 1024).toFixed(0)} KB`
const ms = time => `${time.toFixed(1)} ms`

console.table({
  'first screen, compressed code': { measured: KB(first.bytes), aim: '< 280 KB' },
  'first content': { measured: ms(first.time), aim: '' },
  'home complete, slow phone and network': { measured: ms(resident.time), aim: '< 2700 ms' },
  'the same when the phone has the app\'s files': { measured: ms(again.time), aim: '< 1400 ms' },
  'the same at the first start ever': { measured: ms(newcomer.time), aim: '< 2700 ms' },
  'requests until then': { measured: `${resident.before} (${resident.after} afterwards)`, aim: '<= 50' },
  'asked twice': { measured: [...again.twice, ...resident.twice, ...newcomer.twice].join(', ') || 'nothing', aim: 'nothing' },
  'push a list of 20 rows, median of 50': { measured: ms(median.push), aim: '< 20 ms' },
  'come back, median of 50': { measured: ms(median.back), aim: '< 20 ms' },
  'heap after 200 pushes and backs': { measured: `${KB(many.after)} (before ${KB(many.before)})`, aim: '< 1 MB more' },
  'frames dropped of 300, scrolling 1,000 rows': { measured: dropped, aim: '< 20' },
})
console.log('Pages that open for the first time, on a slow phone and network (aims: < 2600 ms; after 3 s < 1700 ms, <= 9 files):')
console.table(Object.fromEntries(Object.entries(openings).map(([name, { soon, later }]) =>
  [name, { 'tapped at once': ms(soon.time), 'after 3 s': ms(later.time), 'files then': later.files }])))
await browser.close()
await server.close()
